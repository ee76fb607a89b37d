/*
 * Turns an export source into a Blob. A list goes to the writer of its format: the workbook and
 * the CSV are built from the same sheet and differ in how a cell is written, while the PDF is
 * rendered from a document definition. A ready sheet skips the formatting and is written as it
 * stands.
 */
import type { ExportFormat } from "../kit/layers/export-fields-modal.tsx"
import { renderPdf } from "../pdf/render-pdf.ts"
import { formatValue, workbookValue } from "./cell-values.ts"
import { DocumentTable } from "./document-table.ts"
import { cellsOf, type ExportTable } from "./export-payload.ts"
import { type Sheet, type SheetFormat, writeSheet } from "./sheet-file.ts"

const NARROWEST_COLUMN = 14

/**
 * The heads are a row of their own, so even an empty table gives a sheet with one row.
 */
const sheetOf = (table: ExportTable, write: typeof workbookValue): Sheet => ({
  name: table.sheetName || table.title || "Datos",
  rows: [table.columns.map((column) => column.label), ...cellsOf(table, write)],
  widths: table.columns.map(({ label, width }) => width ?? Math.max(label.length + 2, NARROWEST_COLUMN)),
})

const exportToExcel = (table: ExportTable) => writeSheet(sheetOf(table, workbookValue), "xlsx")
const exportToCsv = (table: ExportTable) => writeSheet(sheetOf(table, formatValue), "csv")
const exportToPdf = (table: ExportTable) => renderPdf(DocumentTable(table))
const WRITERS = { xlsx: exportToExcel, csv: exportToCsv, pdf: exportToPdf }

/** A list that is still to be formatted, or a sheet as it stands. */
export type ExportSource =
  { format: ExportFormat; table: ExportTable } | { format: SheetFormat; sheet: Sheet }

export const writeExport = (source: ExportSource): Promise<Blob> =>
  "sheet" in source ? writeSheet(source.sheet, source.format) : WRITERS[source.format](source.table)
