/*
 * Describes the purchase as a pdfmake document: header, two boxes, table of lines, totals, notes
 * and a footer. It returns plain data and renders nothing itself. The texts come from the same
 * content as the receipt on screen; the helpers here add measures, colours and rules. Widths are
 * worked out from the page's width, so a change of the side margin carries through the rules, the
 * boxes and the indent of the totals.
 */
import type { Column, Content, ContentText, TableCell, TDocumentDefinitions } from "pdfmake/interfaces.js"
import { line, PDF_COLORS, printable, rule } from "../../../shell/pdf/pdf-parts.ts"
import {
  COLUMN_HEADS,
  type PurchaseReceiptSource,
  purchaseReceiptContent,
} from "../receipt/purchase-receipt-content.ts"

const { ink, strong, muted, divider } = PDF_COLORS

// In points, on US Letter.
const SIDE = 60
/**
 * 612 less twice 60 leaves 492 points for the content.
 */
const WIDTH = 612 - 2 * SIDE
/**
 * Also the room for the footer, which pdfmake draws inside the bottom margin; a taller footer
 * needs a larger value.
 */
const BOTTOM = 85
const ALIGNMENTS = ["left", "center", "right", "right"] as const

/**
 * Spread first and then overridden where needed: the header's caption takes size 9 in place of 7.
 */
const CAPTION = { bold: true, fontSize: 7, characterSpacing: 0.5, color: ink } as const

/**
 * The rule is wrapped in a stack, which carries the margins above and below it.
 */
const spacedRule = (width: number, weight: number, color: string, above: number, below: number): Content => ({
  stack: [rule(width, weight, color)],
  marginTop: above,
  marginBottom: below,
})

/** Nothing where there is no text. */
const lines = (texts: (string | false | null | undefined)[], style: Omit<ContentText, "text">): Content[] =>
  texts.flatMap((text) => (text ? line(text, style) : []))

function header(
  { purchase, companyInfo }: PurchaseReceiptSource,
  companyName: string,
  date: string,
): Content {
  // With no company data the four values are undefined, and `lines` drops them together with their
  // labels.
  const { document_number, address, phone_number, email } = companyInfo ?? {}
  // The `&&` keeps a label from standing alone: without a number there is no "NIT:" line.
  const details = [
    document_number && `NIT: ${document_number}`,
    address,
    phone_number && `Tel: ${phone_number}`,
    email,
  ]
  return [
    {
      columns: [
        [
          line(companyName, { bold: true, fontSize: 16, color: ink, marginBottom: 2 }),
          ...lines(details, { fontSize: 8, color: muted, marginTop: 2 }),
        ],
        {
          width: "auto",
          alignment: "right",
          stack: [
            line("COMPROBANTE DE COMPRA", { ...CAPTION, fontSize: 9 }),
            line(`N° ${purchase.purchase_number}`, { bold: true, fontSize: 14, color: ink, marginTop: 3 }),
            line(date, { fontSize: 8, color: muted, marginTop: 3 }),
          ],
        },
      ],
      columnGap: 15,
      marginBottom: 15,
    },
    spacedRule(WIDTH, 1, strong, 0, 25),
  ]
}

/**
 * Two boxes and the gap of 15 between them fill the width: (492 - 15) / 2 = 238.5. The 15 must
 * match the `columnGap` of the boxes in the document.
 */
const BOX_WIDTH = (WIDTH - 15) / 2

/**
 * The rule is 16 shorter than the box, 8 for the margin on either side, so 222.5 points.
 */
const box = (caption: string, body: Content[]): Column => ({
  width: BOX_WIDTH,
  margin: 8,
  stack: [
    line(caption.toUpperCase(), { ...CAPTION, marginBottom: 4 }),
    spacedRule(BOX_WIDTH - 16, 1, divider, 0, 6),
    ...body,
  ],
})

/**
 * The label is fixed text and goes in as it is; the value comes from the data and passes through
 * `printable`.
 */
const labelled = (label: string, value: string): Content => ({
  text: [{ text: label, bold: true }, printable(value)],
  marginBottom: 2,
})

const SUB_LINE = { fontSize: 7, color: muted, marginTop: 2 } as const

function itemsTable(rows: ReturnType<typeof purchaseReceiptContent>["lines"]): Content {
  const headCells = COLUMN_HEADS.map(
    (text, column): TableCell => ({
      text: text.toUpperCase(),
      bold: true,
      color: ink,
      alignment: ALIGNMENTS[column],
    }),
  )
  // `lines` gives an empty array for a missing tax or packaging, so such a cell keeps a single
  // line. The quantity needs an object with a `stack`, as a bare array can't carry an alignment.
  const body = rows.map(({ name, iva, quantity, packaging, price, total }): TableCell[] => [
    [line(name), ...lines([iva], SUB_LINE)],
    { stack: [line(quantity), ...lines([packaging], SUB_LINE)], alignment: "center" },
    { text: price, alignment: "right" },
    { text: total, alignment: "right", bold: true },
  ])
  return {
    fontSize: 8,
    marginBottom: 15,
    // Without `headerRows`: the head stands once, not on every page.
    table: { dontBreakRows: true, widths: ["45%", "10%", "20%", "25%"], body: [headCells, ...body] },
    layout: {
      vLineWidth: () => 0,
      // Rule 0 lies above the head and is not drawn, rule 1 parts the head from the lines, and the
      // thinner ones follow each line.
      hLineWidth: (row) => (row === 0 ? 0 : row === 1 ? 1 : 0.5),
      hLineColor: (row) => (row === 1 ? strong : divider),
      paddingLeft: () => 4,
      paddingRight: (column) => (column === 0 ? 8 : 4),
      paddingTop: () => 6,
      paddingBottom: () => 6,
    },
  }
}

/**
 * The last entry is set in bold as the grand total by its position, not its label, so "Total" must
 * stay last. The left margin of 492 × 0.6 = 295.2 pushes the table to the right.
 */
const totalsTable = (totals: ReturnType<typeof purchaseReceiptContent>["totals"]): Content => ({
  unbreakable: true,
  margin: [WIDTH * 0.6, 8, 0, 20],
  table: {
    widths: ["*", "auto"],
    body: totals.map(({ label, amount }, row): TableCell[] =>
      row < totals.length - 1
        ? [
            { text: label, color: muted },
            { text: amount, alignment: "right" },
          ]
        : [
            { text: label.toUpperCase(), bold: true, color: ink, marginTop: 2 },
            { text: amount, bold: true, fontSize: 11, color: ink, alignment: "right" },
          ],
    ),
  },
  layout: {
    vLineWidth: () => 0,
    // Three totals have rules 0 to 3; the first three are drawn, and the one under the grand total
    // is left out.
    hLineWidth: (row) => (row < totals.length ? 0.5 : 0),
    hLineColor: () => divider,
    paddingLeft: () => 0,
    paddingRight: () => 0,
    paddingTop: () => 3,
    paddingBottom: () => 3,
  },
})

/** The purchase on letter-size paper, with text that can be selected. */
export function PurchasePdfDocument(source: PurchaseReceiptSource): TDocumentDefinitions {
  const { purchase } = source
  // Renamed to `rows`, because `lines` is already the helper above.
  const { companyName, date, lines: rows, totals } = purchaseReceiptContent(source)
  return {
    info: { creator: "Tendalix" },
    pageSize: "LETTER",
    pageMargins: [SIDE, 50, SIDE, BOTTOM],
    defaultStyle: { font: "Helvetica", fontSize: 9, lineHeight: 1.15, color: strong },
    content: [
      header(source, companyName, date),
      {
        columns: [
          box("Datos del Proveedor", [line(purchase.supplier_name?.trim() || "-", { bold: true })]),
          box("Información del Documento", [
            labelled("Fecha: ", date),
            ...(purchase.created_by ? [labelled("Registrado por: ", purchase.created_by)] : []),
          ]),
        ],
        columnGap: 15,
        marginBottom: 20,
      },
      itemsTable(rows),
      totalsTable(totals),
      purchase.notes
        ? [
            spacedRule(WIDTH, 0.5, divider, 4, 8),
            line("OBSERVACIONES", { ...CAPTION, marginBottom: 4 }),
            line(purchase.notes, { fontSize: 8, marginBottom: 20 }),
          ]
        : [],
    ],
    // A function, as pdfmake asks for the footer page by page.
    footer: () => ({
      margin: [SIDE, 18, SIDE, 0],
      fontSize: 7,
      stack: [
        spacedRule(WIDTH, 0.5, divider, 0, 10),
        line("*** Documento no válido como factura ***", { bold: true }),
        line("Comprobante interno de compra", { color: muted }),
      ],
    }),
  }
}
