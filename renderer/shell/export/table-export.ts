import type { ExportFormat } from "../kit/layers/export-fields-modal.tsx"
import { downloadPdf } from "../pdf/render-pdf.ts"
import { DocumentTable } from "./document-table.ts"
import { cellsOf, type ExportPayload } from "./export-payload.ts"
import { downloadSheet, type Sheet } from "./sheet-file.ts"

const NARROWEST_COLUMN = 14

const sheetOf = <Row>(payload: ExportPayload<Row>): Sheet => ({
  name: payload.sheetName || payload.title || "Datos",
  rows: [payload.columns.map((column) => column.label), ...cellsOf(payload)],
  widths: payload.columns.map(({ label, width }) => width ?? Math.max(label.length + 2, NARROWEST_COLUMN)),
})

const exportToExcel = <Row>(payload: ExportPayload<Row>) =>
  downloadSheet(sheetOf(payload), "xlsx", payload.fileName)

const exportToCsv = <Row>(payload: ExportPayload<Row>) =>
  downloadSheet(sheetOf(payload), "csv", payload.fileName)

const exportToPdf = <Row>(payload: ExportPayload<Row>) =>
  downloadPdf(DocumentTable(payload), payload.fileName)

const WRITERS = { xlsx: exportToExcel, csv: exportToCsv, pdf: exportToPdf }

/** Ends when the file has been handed over as a download. */
export const exportTo = async <Row>(format: ExportFormat, payload: ExportPayload<Row>): Promise<void> =>
  WRITERS[format](payload)
