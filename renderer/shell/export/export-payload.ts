import type { Letterhead } from "../pdf/letterhead.ts"
import type { CellFormat } from "./cell-values.ts"

interface TableColumn {
  label: string
  format?: CellFormat
  /** Characters in a workbook, a relative weight in a PDF. */
  width?: number
  align?: "left" | "right"
}

export interface ExportColumn<Row> extends TableColumn {
  key: string
  get: (row: Row) => unknown
}

export interface ExportPayload<Row> extends Letterhead {
  rows: readonly Row[]
  columns: readonly ExportColumn<Row>[]
  /** Without its extension. */
  fileName: string
  sheetName?: string
}

/** The same as plain data, which a worker can be sent: a row holds its columns' values, still to be formatted. */
export interface ExportTable extends Omit<ExportPayload<readonly unknown[]>, "columns"> {
  columns: readonly TableColumn[]
}

export const readTable = <Row>(payload: ExportPayload<Row>): ExportTable => ({
  ...payload,
  columns: payload.columns.map(({ label, format, width, align }) => ({ label, format, width, align })),
  rows: payload.rows.map((row) => payload.columns.map(({ get }) => get(row))),
})

export const cellsOf = <Written>(
  { rows, columns }: ExportTable,
  write: (raw: unknown, format?: CellFormat) => Written,
) => rows.map((row) => row.map((raw, place) => write(raw, columns[place]!.format)))
