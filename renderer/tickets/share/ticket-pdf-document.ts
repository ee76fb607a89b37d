import type { Content, TableCell, TDocumentDefinitions } from "pdfmake/interfaces.js"
import { COLUMN_HEADS, type ReceiptSource, receiptContent } from "../receipt/receipt-content.ts"

/** 80 mm, in points. */
const PAGE_WIDTH = 227
const MARGIN = 12
const ALIGNMENTS = ["left", "center", "right", "right"] as const

const rule = (kind: "solid" | "dashed"): Content => ({
  canvas: [
    {
      type: "line",
      x1: 0,
      y1: 0,
      x2: PAGE_WIDTH - 2 * MARGIN,
      y2: 0,
      lineWidth: 0.5,
      ...(kind === "dashed" && { dash: { length: 2 } }),
    },
  ],
  margin: [0, 6],
})

const atBothEdges = (left: string, right: string, fontSize: number): Content => ({
  columns: [left, { text: right, width: "auto" }],
  bold: true,
  fontSize,
})

const row = (cells: readonly string[], bold = false): TableCell[] =>
  cells.map((text, column) => ({ text, bold, alignment: ALIGNMENTS[column], noWrap: column > 0 }))

/** The receipt as one page, as long as it needs, with text that can be selected. */
export function TicketPdfDocument(source: ReceiptSource): TDocumentDefinitions {
  const { companyName, companyLines, title, number, facts, lines, total, footer } = receiptContent(source)
  return {
    info: { title: `${title} ${number}`, creator: "Tendalix" },
    pageSize: { width: PAGE_WIDTH, height: "auto" },
    pageMargins: MARGIN,
    defaultStyle: { fontSize: 8, lineHeight: 1.15 },
    content: [
      { text: companyName, bold: true, fontSize: 11, alignment: "center" },
      { stack: companyLines.map(({ label, value }) => label + value), alignment: "center" },
      rule("solid"),
      atBothEdges(title, number, 9),
      {
        stack: facts.map(({ label, value }) => ({ text: [label, { text: value, bold: true }] })),
        marginTop: 3,
      },
      rule("dashed"),
      {
        table: {
          widths: ["*", "auto", "auto", "auto"],
          body: [
            row(COLUMN_HEADS, true),
            ...lines.map(({ cells, note }) =>
              note ? row(cells).with(0, [cells[0]!, { text: note, italics: true, fontSize: 7 }]) : row(cells),
            ),
          ],
        },
        layout: {
          vLineWidth: () => 0,
          hLineWidth: (line, { table }) => (line === 0 || line === table.body.length ? 0 : 0.5),
          hLineColor: (line) => (line === 1 ? "#000" : "#ccc"),
          paddingLeft: (column) => (column ? 6 : 0),
          paddingRight: () => 0,
        },
      },
      rule("dashed"),
      atBothEdges("TOTAL:", total, 13),
      footer ? [rule("solid"), { stack: footer, alignment: "center", fontSize: 7 }] : [],
    ],
  }
}
