import type { Alignment, Content, ContentText, CustomTableLayout } from "pdfmake/interfaces.js"
import { line, PDF_COLORS } from "./pdf-parts.ts"

const { strong, divider, headBand, rowTint } = PDF_COLORS

export interface PdfColumn {
  head: string
  /** In points, its padding included. */
  width: number
  alignment?: Alignment | undefined
}

type Style = Omit<ContentText, "text">

/** Rows under one another, without a border of their own or room around them. */
export const stackedRows = (
  rows: Content[],
  layout: CustomTableLayout,
  options: { headerRows?: number; dontBreakRows?: boolean } = {},
): Content => ({
  table: { ...options, widths: ["*"], body: rows.map((row) => [row]) },
  layout: {
    vLineWidth: () => 0,
    hLineColor: () => divider,
    paddingLeft: () => 0,
    paddingRight: () => 0,
    paddingTop: () => 0,
    paddingBottom: () => 0,
    ...layout,
  },
})

/**
 * A table of any length, with tinted rows that no page break parts. The library draws the lines and the tint of each
 * cell apart, which takes longer than its text: so here a row is one cell, and its columns stand in that.
 */
export function pdfTable({
  columns,
  padding: [side, above, below],
  headSize,
  repeatHead = true,
}: {
  columns: readonly PdfColumn[]
  /** In points: at either side of a cell, above a row and below it. */
  padding: readonly [side: number, above: number, below: number]
  headSize: number
  repeatHead?: boolean
}) {
  const row = (cells: readonly ContentText[], style: Style = {}): Content => ({
    columns: cells.map((cell, place) => {
      const { width, alignment } = columns[place]!
      return { ...style, alignment, ...cell, width: width - 2 * side }
    }),
    columnGap: 2 * side,
    margin: [side, above, side, below],
  })
  const head = row(
    columns.map(({ head }) => line(head.toUpperCase())),
    { bold: true, fontSize: headSize, color: strong },
  )
  const table = (rows: readonly Content[]) =>
    stackedRows(
      [head, ...rows],
      {
        hLineWidth: (index) => (index <= 1 ? 0.5 : 0.25),
        fillColor: (index) => (index === 0 ? headBand : index % 2 === 0 ? rowTint : null),
      },
      { headerRows: repeatHead ? 1 : 0, dontBreakRows: true },
    )
  return { row, table }
}
