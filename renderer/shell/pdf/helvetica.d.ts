/**
 * Types the default export of pdfmake's Helvetica module as a font container.
 */
declare module "pdfmake/build/standard-fonts/Helvetica.js" {
  // An import at the top of the file would turn this declaration into an augmentation.
  const container: import("pdfmake/interfaces.js").TFontContainer
  export default container
}
