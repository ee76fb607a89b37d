import type { Content, TDocumentDefinitions } from "pdfmake/interfaces.js"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { withLetterhead } from "../pdf/letterhead.ts"
import { line, PDF_COLORS } from "../pdf/pdf-parts.ts"
import { cellsOf, type ExportPayload } from "./export-payload.ts"

const { strong, muted, divider, headBand, rowTint } = PDF_COLORS
const CELL_PADDING = 5

function facts(rowCount: number, now: Date): Content {
  const fact = (caption: string, value: string) => [{ text: caption, bold: true, color: strong }, value]
  return {
    columns: [
      { text: fact("Registros: ", String(rowCount)) },
      { text: fact("Generado: ", formatInMachineZone(now, "DD/MM/YYYY HH:mm")), alignment: "right" },
    ],
    fontSize: 7.5,
    color: muted,
    margin: [0, 8, 0, 10],
  }
}

function table<Row>(payload: ExportPayload<Row>, width: number): Content {
  const { columns } = payload
  const weights = columns.map((column) => column.width ?? 1)
  const pointsPerWeight = (width - columns.length * 2 * CELL_PADDING) / weights.reduce((a, b) => a + b, 0)
  const head = columns.map(({ label, align }) =>
    line(label.toUpperCase(), { bold: true, fontSize: 7.5, color: strong, alignment: align }),
  )
  const rows = cellsOf(payload).map((cells) =>
    cells.map((cell, index) => line(String(cell), { alignment: columns[index]!.align })),
  )
  return {
    fontSize: 8,
    table: {
      headerRows: 1,
      dontBreakRows: true,
      widths: weights.map((weight) => weight * pointsPerWeight),
      body: [head, ...rows],
    },
    layout: {
      vLineWidth: () => 0,
      hLineWidth: (index) => (index <= 1 ? 0.75 : 0.25),
      hLineColor: () => divider,
      fillColor: (row) => (row === 0 ? headBand : row % 2 === 0 ? rowTint : null),
      paddingLeft: () => CELL_PADDING,
      paddingRight: () => CELL_PADDING,
      paddingTop: () => 6,
      paddingBottom: () => 4,
    },
  }
}

/** A list as a report ready to print, under the company's letterhead. */
export function DocumentTable<Row>(payload: ExportPayload<Row>, now = new Date()): TDocumentDefinitions {
  const { rows } = payload
  return withLetterhead(payload, (width) => [
    facts(rows.length, now),
    table(payload, width),
    rows.length > 0
      ? []
      : line("Sin registros para exportar.", { alignment: "center", color: muted, margin: [0, 40] }),
  ])
}
