import type { CellObject } from "@e965/xlsx"
import { BusinessError, invalidInput } from "../../../common/business-error.ts"
import { loadSpreadsheetLibrary, unguardText } from "../../shell/export/sheet-file.ts"

export const ACCEPTED_EXTENSIONS = [".xlsx", ".xls", ".csv"]

export const isValidFileExtension = (fileName: string) =>
  ACCEPTED_EXTENSIONS.some((extension) => fileName.toLowerCase().endsWith(extension))

type RawCell = string | number | boolean

/** One data row by the texts of the header row; an empty cell is "". */
export type RawRow = Record<string, RawCell>

const beginsWith = (bytes: Uint8Array, mark: number[]) => mark.every((byte, index) => bytes[index] === byte)

/** An XLSX is a ZIP archive, an XLS a compound file. */
const isArchive = (bytes: Uint8Array) => beginsWith(bytes, [0x50, 0x4b, 0x03, 0x04])
const isWorkbook = (bytes: Uint8Array) => isArchive(bytes) || beginsWith(bytes, [0xd0, 0xcf, 0x11, 0xe0])

/** Excel in Spanish saves its CSV in Windows-1252, everything else in UTF-8. */
function decodeText(bytes: Uint8Array): string {
  try {
    return new TextDecoder(beginsWith(bytes, [0xff, 0xfe]) ? "utf-16le" : "utf-8", { fatal: true }).decode(
      bytes,
    )
  } catch {
    return new TextDecoder("windows-1252").decode(bytes)
  }
}

/** By the header line alone: further down, decimal commas and descriptions would have a say. */
function findSeparator(text: string): string {
  const [header = ""] = text.trimStart().split("\n", 1)
  return [",", ";", "\t"].reduce((best, other) =>
    header.split(other).length > header.split(best).length ? other : best,
  )
}

/**
 * Refuses a text in which a quotation mark is opened and never closed, as in `"La 14`: all rows up to the next mark
 * would be the text of that one cell.
 */
function refuseOpenQuote(text: string, separator: string): void {
  const columnsOf = (line: string) => line.split(separator).length
  // A first line may only name the separator.
  const columns = Math.max(...text.trimStart().split("\n", 2).map(columnsOf))
  const quoted = new RegExp(`(?<=^|[${separator}\\n])"[^"]*(?:""[^"]*)*"(?=[${separator}\\r\\n]|$)`, "g")
  let place = Number.POSITIVE_INFINITY
  const rest = text.replace(quoted, (cell, start: number) => {
    const [, ...below] = cell.split("\n")
    // The mark that closes it belongs to another cell, as in `1/2"`.
    if (below.some((line) => columnsOf(line) >= columns)) place = Math.min(place, start)
    return cell.replace(/./g, " ")
  })
  const open = rest.search(new RegExp(`(?<=^|[${separator}\\n])"[^"\\n]*(?:\\n|$)`))
  if (open >= 0) place = Math.min(place, open)
  if (place === Number.POSITIVE_INFINITY) return
  const row = text.slice(0, place).split("\n").length
  const [begin] = text.slice(place).split(/[\r\n]/, 1)
  throw invalidInput(`En la fila ${row} del archivo se abren unas comillas que nadie cierra: ${begin}`)
}

/** Some 20 MB are 60,000 products. A few MB of blanks can unpack to gigabytes. */
const LARGEST_UNPACKED = 100_000_000
/** No byte unpacks to much more than a thousand. */
const STEP = 16_384

/** Unpacks piece by piece and keeps nothing: what an archive says of its own sizes may be wrong. */
async function refuseFlood(archive: Uint8Array): Promise<void> {
  const { Unzip, UnzipInflate } = await import("fflate")
  let size = 0
  const unpacking = new Unzip((file) => {
    file.ondata = (_, piece) => {
      size += piece?.length ?? 0
    }
    if (file.compression > 0) file.start()
  })
  unpacking.register(UnzipInflate)
  for (let from = 0; from < archive.length; from += STEP) {
    unpacking.push(archive.subarray(from, from + STEP))
    if (size > LARGEST_UNPACKED)
      throw invalidInput("El archivo es demasiado grande para una lista de productos.")
  }
}

/** What a formula gives that no program has worked out yet. */
const UNCALCULATED = "#SIN CALCULAR"

/** Larger numbers have lost their last digits: no bar code is to be made of them. */
const LARGEST_EXACT = 1e15

/** A workbook's cell as a person sees it, where that is not the plain number under it: "1/2", "20%", "00042", "#N/A". */
function textOnShow({ t, v, w = "", f }: CellObject): string | undefined {
  if (t === "z" && f) return UNCALCULATED
  if (t === "e") return w || "#ERROR"
  if (t === "d") return w
  if (t !== "n") return
  const isPadded = /^0\d/.test(w) && Number(w) === v
  if (isPadded || w.endsWith("%") || Math.abs(Number(v)) >= LARGEST_EXACT) return w
}

/**
 * Some programs write an emoji by its number, of which the library keeps the last four digits. What they stand for by
 * themselves, no list of products has: private signs above those of Word's bullets, and doublets of Chinese letters.
 */
const mendEmojis = (text: string) =>
  text.replace(/[\uf100-\uf7ff\uf900-\uf9ff\ufa70-\ufaff]/g, (sign) =>
    String.fromCodePoint(0x10000 + sign.charCodeAt(0)),
  )

/** The first sheet that is not hidden. */
async function readShownSheet(bytes: Uint8Array): Promise<RawCell[][]> {
  if (isArchive(bytes)) await refuseFlood(bytes)
  const { read } = await loadSpreadsheetLibrary()
  const text = isWorkbook(bytes) ? undefined : decodeText(bytes)
  if (text?.includes("\0")) throw new Error("Neither a workbook nor a text")
  if (text !== undefined) refuseOpenQuote(text, findSeparator(text))
  const readSheet = (sheets: number) => {
    const options = { dense: true, sheets, cellDates: true, dateNF: "d/m/yyyy", sheetStubs: true }
    // Left to itself the library makes a date of "10-12", 7 of "007" and 37055 of "3705,5".
    return text === undefined
      ? read(bytes, { ...options, type: "array" })
      : read(text, { ...options, type: "string", raw: true, FS: findSeparator(text) })
  }
  const first = readSheet(0)
  const place = Math.max(0, first.Workbook?.Sheets?.findIndex((sheet) => !sheet.Hidden) ?? 0)
  const { Sheets, SheetNames } = place === 0 ? first : readSheet(place)
  const readCell = (cell?: CellObject): RawCell => {
    const value = ((cell && textOnShow(cell)) ?? cell?.v ?? "") as RawCell
    if (typeof value !== "string") return value
    return unguardText(text === undefined ? mendEmojis(value) : value)
  }
  return (Sheets[SheetNames[place]!]!["!data"] ?? []).map((cells) => Array.from(cells ?? [], readCell))
}

/** The rows that are not blank, below the header row. */
export async function readFileToRows(file: Blob): Promise<RawRow[]> {
  const content = await file.arrayBuffer().catch((cause) => {
    throw new Error("Error al leer el archivo.", { cause })
  })
  const lines = await readShownSheet(new Uint8Array(content)).catch((cause) => {
    if (cause instanceof BusinessError) throw cause
    throw new Error("Error al leer el archivo. Verifica que sea un archivo válido.", { cause })
  })
  const [headers = [], ...rows] = lines.filter((cells) => cells.some((cell) => String(cell).trim()))
  return rows.map((cells) => Object.fromEntries(headers.map((header, index) => [header, cells[index] ?? ""])))
}
