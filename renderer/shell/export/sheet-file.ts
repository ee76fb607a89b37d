export type SheetFormat = "xlsx" | "csv"
export type Cell = string | number
/** A number with a format, as the spreadsheet library takes it. */
export interface FormattedNumber {
  t: "n"
  v: number
  z: string
}

export interface Sheet {
  name: string
  /** The heads first. */
  rows: (Cell | FormattedNumber)[][]
  /** Of each column, in characters. */
  widths: number[]
}

const LONGEST_SHEET_NAME = 31

/** A spreadsheet program runs what begins so as a formula; a phone number or a negative amount is harmless. */
const FORMULA = /^(?:[=@]|[+-](?![\d\s$.,()-]*$))/

/** In a CSV only an apostrophe can say that a customer called "=HYPERLINK(…)" is a text. */
const guardText = (text: string) => (FORMULA.test(text) ? `'${text}` : text)
export const unguardText = (text: string) =>
  text[0] === "'" && FORMULA.test(text.slice(1)) ? text.slice(1) : text

/** "2.375" is more than two thousand to a spreadsheet in Spanish, "2.3750" isn't. */
const guardDecimals = (number: number) => (/\.\d{3}$/.test(String(number)) ? `${number}0` : number)

const csvCell = (cell: Cell | FormattedNumber) =>
  typeof cell === "string" ? guardText(cell) : typeof cell === "number" ? guardDecimals(cell) : cell

/** The library is loaded by the first file that needs it. */
export const loadSpreadsheetLibrary = () => import("@e965/xlsx")

export async function writeSheet({ name, rows, widths }: Sheet, format: SheetFormat): Promise<Blob> {
  const { utils, write } = await loadSpreadsheetLibrary()
  if (format === "csv") {
    const cells = utils.aoa_to_sheet(rows.map((row) => row.map(csvCell)))
    // Without the mark Excel reads the accents wrongly; without raw numbers long ones lose digits.
    return new Blob(["\uFEFF", utils.sheet_to_csv(cells, { rawNumbers: true })], { type: "text/csv" })
  }
  const sheet = { ...utils.aoa_to_sheet(rows), "!cols": widths.map((wch) => ({ wch })) }
  const workbook = utils.book_new(sheet, name.replace(/[:\\/?*[\]']/g, " ").slice(0, LONGEST_SHEET_NAME))
  return new Blob([write(workbook, { type: "array", bookType: "xlsx", compression: true })], {
    type: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
  })
}
