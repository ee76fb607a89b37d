/*
 * Lays a table out as a pdfmake document: a line of facts, the table itself, and a notice when
 * there are no rows. The letterhead wraps all three and supplies the width, from which the columns
 * get their points. Values are formatted before they are set, so the layout deals in texts alone.
 */
import type { Content, TDocumentDefinitions } from "pdfmake/interfaces.js"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { withLetterhead } from "../pdf/letterhead.ts"
import { line, PDF_COLORS } from "../pdf/pdf-parts.ts"
import { pdfTable } from "../pdf/pdf-table.ts"
import { formatValue } from "./cell-values.ts"
import { cellsOf, type ExportTable } from "./export-payload.ts"

const { strong, muted } = PDF_COLORS
const SIDE_PADDING = 5

function facts(rowCount: number): Content {
  const fact = (caption: string, value: string) => [{ text: caption, bold: true, color: strong }, value]
  return {
    columns: [
      { text: fact("Registros: ", String(rowCount)) },
      { text: fact("Generado: ", formatInMachineZone(new Date(), "DD/MM/YYYY HH:mm")), alignment: "right" },
    ],
    fontSize: 7.5,
    color: muted,
    margin: [0, 8, 0, 10],
  }
}

function tableOf(payload: ExportTable, width: number): Content {
  const { columns } = payload
  // A column without a width weighs 1.
  const weights = columns.map((column) => column.width ?? 1)
  // The padding on both sides of each column is set aside first, the rest is shared by weight, and
  // each column gets its own padding back below, so the widths add up to `width`. With 520 points
  // and weights 1 and 3, 520 - 20 leaves 500, or 125 per weight, and the columns come to 135 and
  // 385.
  const pointsPerWeight = (width - columns.length * 2 * SIDE_PADDING) / weights.reduce((a, b) => a + b, 0)
  const { row, table } = pdfTable({
    columns: columns.map(({ label, align }, index) => ({
      head: label,
      width: weights[index]! * pointsPerWeight + 2 * SIDE_PADDING,
      alignment: align,
    })),
    padding: [SIDE_PADDING, 6, 4],
    headSize: 7.5,
  })
  return {
    fontSize: 8,
    stack: [
      table(cellsOf(payload, formatValue).map((cells) => row(cells.map((cell) => line(String(cell)))))),
    ],
  }
}

/** A list as a report ready to print, under the company's letterhead. */
export function DocumentTable(payload: ExportTable): TDocumentDefinitions {
  const { rows } = payload
  return withLetterhead(payload, (width) => [
    facts(rows.length),
    tableOf(payload, width),
    rows.length > 0
      ? []
      : line("Sin registros para exportar.", { alignment: "center", color: muted, margin: [0, 40] }),
  ])
}
