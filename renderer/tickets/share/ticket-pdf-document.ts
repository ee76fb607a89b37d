/*
 * Lays out the receipt as a pdfmake document on a roll-wide page whose height follows its content.
 * The texts come ready from receiptContent; what is decided here is type size, rules and the
 * widths of the table. The three figure columns take the width they need and the name column gets
 * the rest, so foldingBeside estimates that rest before the rows are built.
 */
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

/**
 * The right text takes its own width and the left one fills what remains, which pushes the right
 * one to the edge.
 */
const atBothEdges = (left: string, right: string, fontSize: number): Content => ({
  columns: [left, { text: right, width: "auto" }],
  bold: true,
  fontSize,
})

/**
 * Only the first column may wrap; a figure stays on one line.
 */
const row = (cells: readonly string[], bold = false): TableCell[] =>
  cells.map((text, column) => ({ text, bold, alignment: ALIGNMENTS[column], noWrap: column > 0 }))

const PADDING = 6
/** The widths of a digit and of a capital letter, at the table's size. */
const [DIGIT, LETTER] = [4.6, 5.3]

/** A long word would push the figures off the page, so a text with such a word breaks at any letter. */
function foldingBeside(figures: readonly string[][]) {
  // Longest texts of 4, 8 and 8 characters take 24.4, 42.8 and 42.8 points, 110 together. The name
  // column then has 227 - 24 - 110 = 93 points: a word of 17 letters (90.1) stays whole, one of 18
  // (95.4) makes its text break anywhere.
  const taken = figures.map((column) => PADDING + Math.max(...column.map((text) => text.length)) * DIGIT)
  const room = PAGE_WIDTH - 2 * MARGIN - taken.reduce((sum, width) => sum + width, 0)
  return (text: string) =>
    text.split(/\s/).some((word) => word.length * LETTER > room) && { wordBreak: "break-all" as const }
}

/** The receipt as one page, as long as it needs, with text that can be selected. */
export function TicketPdfDocument(source: ReceiptSource): TDocumentDefinitions {
  const { companyName, companyLines, title, number, facts, lines, total, footer } = receiptContent(source)
  // Turns the rows into columns, each led by its head, because a head can be wider than the
  // figures under it.
  const figures = COLUMN_HEADS.map((head, column) => [head, ...lines.map(({ cells }) => cells[column]!)])
  const folding = foldingBeside(figures.slice(1))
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
            ...lines.map(({ cells, note }) => {
              const name = { text: cells[0]!, ...folding(cells[0]!) }
              const remark = note ? [{ text: note, italics: true, fontSize: 7, ...folding(note) }] : []
              // The first cell becomes a stack of name and note; the other cells stay as row made
              // them.
              return row(cells).with(0, [name, ...remark])
            }),
          ],
        },
        layout: {
          vLineWidth: () => 0,
          hLineWidth: (line, { table }) => (line === 0 || line === table.body.length ? 0 : 0.5),
          hLineColor: (line) => (line === 1 ? "#000" : "#ccc"),
          paddingLeft: (column) => (column ? PADDING : 0),
          paddingRight: () => 0,
        },
      },
      rule("dashed"),
      atBothEdges("TOTAL:", total, 13),
      footer ? [rule("solid"), { stack: footer, alignment: "center", fontSize: 7 }] : [],
    ],
  }
}
