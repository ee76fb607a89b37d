import type { Letterhead } from "../pdf/letterhead.ts"
import { type CellFormat, formatValue } from "./cell-values.ts"
import type { Cell } from "./sheet-file.ts"

export interface ExportColumn<Row> {
  key: string
  label: string
  get: (row: Row) => unknown
  format?: CellFormat
  /** Characters in a workbook, a relative weight in a PDF. */
  width?: number
  align?: "left" | "right"
}

export interface ExportPayload<Row> extends Letterhead {
  rows: readonly Row[]
  columns: readonly ExportColumn<Row>[]
  /** Without its extension. */
  fileName: string
  sheetName?: string
}

export const cellsOf = <Row>({ rows, columns }: ExportPayload<Row>): Cell[][] =>
  rows.map((row) => columns.map(({ get, format }) => formatValue(get(row), format)))
