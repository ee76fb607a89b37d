/*
 * Checks exports from the formatting of one value to finished files. The file tests take rows
 * through `readTable` and `writeExport` without a worker, then look into the bytes: workbooks are
 * parsed again, the CSV is compared line by line and the PDF is searched as text. The last test
 * stops at the document definition, where the words can still be found as they were written.
 */
import { read, utils } from "@e965/xlsx"
import { afterEach, expect, test, vi } from "vitest"
import { type CellFormat, formatValue } from "./cell-values.ts"
import { DocumentTable } from "./document-table.ts"
import { writeExport } from "./export-file.ts"
import { type ExportPayload, readTable } from "./export-payload.ts"

// Puts back the time zone that the value cases change, so that it doesn't reach the tests after
// them.
afterEach(() => vi.unstubAllEnvs())

// Null and empty text come out empty whatever the format, while 0 is written. "1.005" is slightly
// less in binary, and a plain multiply and round would give 1. Two in the morning of the 6th in
// Greenwich is nine in the evening of the 5th in Bogota, hence the earlier day; a bare day isn't
// shifted. An impossible date comes back as it came, but a word in a number format is left empty.
test.each<[unknown, CellFormat | undefined, string | number]>([
  [null, "boolean", ""],
  ["", "number", ""],
  [0, "boolean", "No"],
  [true, "boolean", "Sí"],
  [-12.9, "integer", -12],
  ["1.005", "number", 1.01],
  ["mucho", "currency", ""],
  [1234567.89, "currency", "$\u00a01.234.568"],
  ["2025-03-05", "date", "05/03/2025"],
  ["2025-03-06T02:00:00Z", "date", "05/03/2025"],
  ["2025-13-45", "date", "2025-13-45"],
  ["2025-03-05T19:07:00Z", "datetime", "05/03/2025, 02:07 p.\u00a0m."],
  [new Date("2025-03-05T05:00:00Z"), "datetime", "05/03/2025, 12:00 a.\u00a0m."],
  ["ayer", "datetime", "ayer"],
  [0, undefined, "0"],
])("in Bogota %j as %s is %j", (raw, format, cell) => {
  vi.stubEnv("TZ", "America/Bogota")
  expect(formatValue(raw, format)).toBe(cell)
})

type Row = [name: string, points: number]

const exportOf = (rows: Row[]): ExportPayload<Row> => ({
  rows,
  columns: [
    { key: "name", label: "Registrado por", get: (row) => row[0] },
    { key: "points", label: "Saldo", get: (row) => row[1], format: "number", align: "right" },
  ],
  fileName: "clientes",
  title: "Cartera: vencida/por vencer de marzo de 2025",
})

async function exported(format: "xlsx" | "csv" | "pdf", rows: Row[]) {
  const file = await writeExport({ format, table: readTable(exportOf(rows)) })
  return Buffer.from(await file.arrayBuffer())
}

test("a workbook holds numbers as numbers, under a name that Excel accepts, and its heads even without rows", async () => {
  const workbook = read(await exported("xlsx", [["007", 1234.5]]), { cellStyles: true })
  // There is no sheet name, so the title serves: its colon and slash become spaces, and the cut at
  // 31 characters falls right after "de ".
  expect(workbook.SheetNames).toEqual(["Cartera  vencida por vencer de "])
  const [sheet] = Object.values(workbook.Sheets)
  expect(utils.sheet_to_json(sheet!)).toEqual([{ "Registrado por": "007", Saldo: 1234.5 }])
  // "Registrado por" has 14 letters and spaces and gets 2 more; "Saldo" would come to 7 and is
  // raised to the minimum of 14.
  expect(sheet!["!cols"]).toMatchObject([{ wch: 16 }, { wch: 14 }])
  expect(Object.values(read(await exported("xlsx", [])).Sheets)[0]!["!ref"]).toBe("A1:B1")
})

test("money in a workbook can be added up, and looks as it does in a PDF", async () => {
  const rows = [1_234_567.89, "-500", null].map((debt) => ({ debt }))
  const columns = [
    { key: "debt", label: "Deuda", get: ({ debt }: (typeof rows)[0]) => debt, format: "currency" },
  ] as const
  const table = readTable({ rows, columns, fileName: "deudas", title: "Deudas" })
  const file = await writeExport({ format: "xlsx", table })
  const [sheet] = Object.values(read(await file.arrayBuffer()).Sheets)
  // `t` is the cell's type, `v` its value and `w` the text shown. The value keeps its cents, so
  // sums stay exact, and only the look is rounded; null becomes an empty text, not a 0.
  expect(["A2", "A3", "A4"].map((cell) => [sheet![cell].t, sheet![cell].v, sheet![cell].w])).toEqual([
    ["n", 1_234_567.89, "$\u00a01,234,568"],
    ["n", -500, "-$\u00a0500"],
    ["s", "", ""],
  ])
})

test("a CSV opens in Excel with its accents and all its digits, and runs no formula", async () => {
  const rows: Row[] = [
    ['Muñoz, "Pepe"', 123_456_789_012.25],
    ["=1+1", -5],
    ["+57 300 123", 0],
    ["-2+cmd|A0", 0],
  ]
  // The -5 is a number and skips the formula check. Of the texts that begin with a sign, the phone
  // number passes because only digits and spaces follow, while the letters in "-2+cmd|A0" earn it
  // an apostrophe.
  expect((await exported("csv", rows)).toString().split("\n")).toEqual([
    "\uFEFFRegistrado por,Saldo",
    '"Muñoz, ""Pepe""",123456789012.25',
    "'=1+1,-5",
    "+57 300 123,0",
    "'-2+cmd|A0,0",
  ])
})

test("a PDF is drawn in Helvetica, on as many pages as its rows need", async () => {
  const pdf = (await exported("pdf", Array(100).fill(["Marta", 1]))).toString("latin1")
  expect(pdf).toContain("/BaseFont /Helvetica-Bold")
  // The line break after `/Page` keeps the `/Pages` node from being counted.
  expect(pdf.match(/\/Type \/Page\n/g)).toHaveLength(3)
})

test("a PDF says only what is known of the company, and that it has no rows", () => {
  // A name of blanks counts as no name, and a null address is left out.
  const company = { name: "  ", email: "hola@tienda.example", address: null }
  const empty = JSON.stringify(DocumentTable(readTable({ ...exportOf([]), company })))
  expect(empty).toContain('"author":"Tendalix"')
  expect(empty).toContain('"hola@tienda.example"')
  expect(empty).toContain("Sin registros para exportar.")
  expect(empty).not.toContain("NIT/Doc")
  // What the font can't draw, here the pepper, becomes a question mark; the ñ stays.
  expect(JSON.stringify(DocumentTable(readTable(exportOf([["Peña 🌶", 1]]))))).toContain('"Peña ?"')
})
