import type { TDocumentDefinitions } from "pdfmake/interfaces.js"

/**
 * The library and the document's face are loaded by the first document that needs them. Helvetica is in every
 * reader and weighs nothing; Roboto, the default, is embedded and has more letters.
 */
export async function renderPdf(document: TDocumentDefinitions): Promise<Blob> {
  const { default: pdfMake } = await import("pdfmake/build/pdfmake.js")
  if (document.defaultStyle?.font === "Helvetica") {
    pdfMake.addFontContainer((await import("pdfmake/build/standard-fonts/Helvetica.js")).default)
  } else {
    pdfMake.addVirtualFileSystem((await import("pdfmake/build/vfs_fonts.js")).default)
  }
  return pdfMake.createPdf(document).getBlob()
}
