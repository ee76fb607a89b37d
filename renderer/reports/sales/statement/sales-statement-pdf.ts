/*
 * Turns a finished SalesStatement into a pdfmake document definition; the statement's sums are
 * made elsewhere and only formatted here. The page runs from the letterhead through summary cards
 * and counts to the sales with their notes, the breakdown and the total, and then the notes on
 * other sales. Small builders each return a piece of content, and SalesStatementPdf puts them in
 * order. The shared widths and paddings matter most: the total is a separate table that lines up
 * with the sales columns only because both are computed from the same constants.
 */
import type { Content, ContentText, CustomTableLayout, TDocumentDefinitions } from "pdfmake/interfaces.js"
import type { CompanyIdentity } from "../../../../common/access/business.ts"
import { formatInBogota } from "../../../../common/formats/date-time.ts"
import { formatCount, formatMargin, formatPesos } from "../../../../common/formats/numbers.ts"
import { companyNameOf, documentHead } from "../../../shell/pdf/letterhead.ts"
import { line, PDF_COLORS, rule } from "../../../shell/pdf/pdf-parts.ts"
import { pdfTable, stackedRows } from "../../../shell/pdf/pdf-table.ts"
import type { ExternalNote, SalesStatement, StatementNote, StatementSale } from "./sales-statement.ts"

const { ink, strong, muted, faint, divider, headBand } = PDF_COLORS
const DANGER = "#B91C1C"
const SUCCESS = "#15803D"

// In points, on US Letter in landscape.
const SIDE_MARGIN = 30
/**
 * US Letter in landscape is 792 points wide, so with 30 on each side 732 remain. Columns, rules
 * and boxes are all measured from this.
 */
const WIDTH = 792 - 2 * SIDE_MARGIN
const CELL_PADDING = 3
const PADDING_TOP = 4
const PADDING_BOTTOM = 2.5

/**
 * The year is left out, as the month label in the heading already gives it.
 */
const dateTime = (moment: string) => formatInBogota(moment, "DD/MM hh:mm a")
/**
 * Returns an empty style for zero and above, so it can be spread over another style without
 * changing it. It has to be spread last, or a color set after it would win.
 */
const redBelowZero = (amount: number) => (amount < 0 ? { color: DANGER } : {})

const NOTE_LABELS = {
  FULL_VOID: "Anulación total",
  PARTIAL_VOID: "Devolución parcial",
  ADDITION: "Cargo adicional",
}
/**
 * The operation type wins where there is one: ADDITION reads "Cargo adicional" whatever the note
 * type. With null, CREDIT reads "Nota crédito" and any other type "Nota débito".
 */
const noteLabel = ({ noteType, operationType }: StatementNote) =>
  operationType ? NOTE_LABELS[operationType] : noteType === "CREDIT" ? "Nota crédito" : "Nota débito"

type Style = Omit<ContentText, "text">
/** A title in small capitals. */
const capitals = (text: string, style?: Style) => line(text.toUpperCase(), { bold: true, ...style })

/** Shares of the width in per cent. */
const columnsOf = (columns: [head: string, share: number, alignment?: "right"][]) =>
  columns.map(([head, share, alignment]) => ({ head, width: (share / 100) * WIDTH, alignment }))
/**
 * Side, top and bottom, in that order. The tables and the layout helper share these constants, so
 * their cells keep the same spacing.
 */
const PADDING = [CELL_PADDING, PADDING_TOP, PADDING_BOTTOM] as const
/**
 * The shares add up to 100. The first six make 75, and totalsRow repeats that as one wide cell
 * followed by 10, 9 and 6, so a change to any share here must be carried over there. "Total" at 10
 * per cent is 73.2 points wide; totalsRow takes the padding of 3 on each side off that, because
 * pdfmake adds padding to a column's width.
 */
const SALES = pdfTable({
  columns: columnsOf([
    ["Fecha", 11],
    ["Ticket", 12],
    ["Cliente", 19],
    ["Vendió", 13],
    ["Tipo", 9],
    ["Pago", 11],
    ["Total", 10, "right"],
    ["Ganancia", 9, "right"],
    ["Margen", 6, "right"],
  ]),
  padding: PADDING,
  headSize: 6,
})
/**
 * Its shares add up to 100 as well, but no other table has to line up with them.
 */
const EXTERNAL_NOTES = pdfTable({
  columns: columnsOf([
    ["Fecha nota", 12],
    ["Nota", 13],
    ["Tipo", 17],
    ["Ticket", 17],
    ["Fecha del ticket", 14],
    ["Registró", 15],
    ["Valor", 12, "right"],
  ]),
  padding: PADDING,
  headSize: 6,
  repeatHead: false,
})

/**
 * A table layout without lines and with the common padding. The caller's functions are spread last
 * and replace the defaults, so each table states only what differs.
 */
const layout = (more: CustomTableLayout): CustomTableLayout => ({
  vLineWidth: () => 0,
  hLineWidth: () => 0,
  hLineColor: () => divider,
  paddingLeft: () => CELL_PADDING,
  paddingRight: () => CELL_PADDING,
  paddingTop: () => PADDING_TOP,
  paddingBottom: () => PADDING_BOTTOM,
  ...more,
})

/**
 * Spread over a cell of a voided sale. It also sets the color, so it belongs after the cell's own
 * style.
 */
const STRUCK: Style = { decoration: "lineThrough", color: faint }

/**
 * One cell for each of the nine columns of SALES, in their order. In a voided sale the number and
 * the amounts are struck through and the type gives way to "ANULADA", while date, customer and
 * seller stay readable.
 */
function saleRow(sale: StatementSale): Content {
  const struck = sale.isVoided ? STRUCK : {}
  const cells = [
    line(dateTime(sale.soldAt)),
    line(sale.ticketNumber, { bold: true, ...struck }),
    line(sale.customerName),
    line(sale.createdBy),
    sale.isVoided ? capitals("Anulada", { fontSize: 6, color: DANGER }) : line(sale.kind),
    line(sale.paymentLabel),
    line(formatPesos(sale.total), { fontSize: 7.4, bold: true, ...struck }),
    line(formatPesos(sale.profit), struck),
    line(formatMargin(sale.margin), struck),
  ]
  // The size is meant for the whole row; the total sets its own, slightly larger one.
  return SALES.row(cells, { fontSize: 7.2 })
}

/**
 * Fills the same nine columns as a sale, so that its amounts fall under the sale's. Payment and
 * margin are blank but must be present, or the later cells would move to the left. The indented
 * date marks the row as belonging to the sale above.
 */
function noteRow(note: StatementNote, sale: StatementSale): Content {
  const cells = [
    line(dateTime(note.createdAt), { marginLeft: 8 }),
    line(note.noteNumber),
    line(`${noteLabel(note)} sobre ${sale.ticketNumber}`),
    line(note.createdBy),
    line("Ajuste"),
    line(""),
    line(formatPesos(note.total), { bold: true, color: ink, ...redBelowZero(note.total) }),
    line(formatPesos(note.profit)),
    line(""),
  ]
  // The row is faint as a whole; the amount sets its own color, ink or red, to stand out from it.
  return SALES.row(cells, { fontSize: 6.8, color: faint })
}

/** With its notes, which no page break parts from it. */
const saleBlock = (sale: StatementSale): Content =>
  sale.notes.length === 0
    ? saleRow(sale)
    : [
        saleRow(sale),
        stackedRows(
          sale.notes.map((note) => noteRow(note, sale)),
          { fillColor: headBand, hLineWidth: (row) => (row < sale.notes.length ? 0.25 : 0) },
        ),
      ]

/**
 * Explains how the month's total comes about. Live sales, voided sales with a note and the
 * difference add up to it. The notes' adjustment is shown for information only, since the sales'
 * totals already contain it, and adding it would count it twice.
 */
function breakdownBox({ breakdown }: SalesStatement): Content {
  const { liveSales, voidedWithNote, notesAdjustment, difference } = breakdown
  // The first row is kept even at zero; the others are dropped when their amount is 0. A month
  // without notes or differences therefore shows a single line.
  const rows: [string, number, Style?][] = [
    ["Ventas del mes", liveSales],
    ["Ventas anuladas (las cancela su nota)", voidedWithNote],
    ["Ajustes por notas (ya incluidos arriba)", notesAdjustment, redBelowZero(notesAdjustment)],
    ["Otros ajustes del período", difference],
  ]
  // 42 per cent of the width, about 307 points. The left margin takes the remaining 425 or so,
  // which pushes the box to the right edge.
  const boxWidth = 0.42 * WIDTH
  return {
    unbreakable: true,
    margin: [WIDTH - boxWidth, 8, 0, 8],
    fontSize: 7.5,
    table: {
      widths: ["*", "auto"],
      body: rows
        .filter(([, amount], place) => place === 0 || amount !== 0)
        .map(([label, amount, style]) => [
          line(label, { color: strong }),
          line(formatPesos(amount), { bold: true, alignment: "right", ...style }),
        ]),
    },
    layout: layout({
      hLineWidth: (row, { table }) => (row === 0 || row === table.body.length ? 0.5 : 0.25),
      // Two columns have three vertical lines; number 1 runs between label and amount and is left
      // out.
      vLineWidth: (column) => (column === 1 ? 0 : 0.5),
      vLineColor: () => divider,
      paddingLeft: () => 8,
      paddingRight: () => 8,
    }),
  }
}

/** The server's figures, each under its column. */
const totalsRow = ({ summary }: SalesStatement): Content => ({
  table: {
    dontBreakRows: true,
    widths: [75, 10, 9, 6].map((share) => (share / 100) * WIDTH - 2 * CELL_PADDING),
    body: [
      [
        capitals("Total del mes", { fontSize: 8, marginTop: 1 }),
        line(formatPesos(summary.total)),
        line(formatPesos(summary.profit), { color: SUCCESS }),
        line(formatMargin(summary.margin)),
      ].map((cell) => ({ fontSize: 9, bold: true, alignment: "right", ...cell })),
    ],
  },
  layout: layout({
    fillColor: headBand,
    // Only the line above the total is drawn.
    hLineWidth: (row) => (row === 0 ? 1 : 0),
    hLineColor: () => ink,
    paddingTop: () => 6,
    paddingBottom: () => 4,
  }),
})

/**
 * Returns a list, which pdfmake stacks, so it can stand as one item inside another section's
 * content.
 */
const section = (title: string, explanation: string, marginTop: number): Content => [
  capitals(title, { fontSize: 9, marginTop }),
  line(explanation, { fontSize: 7, color: muted, margin: [0, 2, 0, 6] }),
]

/**
 * The total comes after the breakdown that explains it, not straight under the table, and still
 * lines up with the table's columns.
 */
const salesSection = (statement: SalesStatement): Content => [
  section(
    "Detalle de ventas",
    "De la más antigua a la más reciente. El total de cada venta ya incluye sus notas de ajuste, que aparecen debajo como detalle y no vuelven a sumar. Las ventas anuladas se muestran tachadas: su nota de anulación las deja en cero.",
    12,
  ),
  SALES.table(statement.sales.map(saleBlock)),
  breakdownBox(statement),
  totalsRow(statement),
]

/**
 * Takes the place of the table, the breakdown and the total together. The cards and counts above
 * it are drawn all the same.
 */
const noSales = (month: string): Content => [
  line(`Sin ventas en ${month}`, { bold: true, fontSize: 11, alignment: "center", marginTop: 48 }),
  line("No se registró ninguna venta en este mes.", {
    fontSize: 7.5,
    color: muted,
    alignment: "center",
    marginTop: 4,
  }),
]

/**
 * These amounts are listed but not summed here. If the server's total counts them, they appear in
 * the breakdown's difference, because no listed sale carries them.
 */
function externalNotesSection(notes: ExternalNote[], month: string): Content {
  const rows = notes.map((note) =>
    EXTERNAL_NOTES.row(
      [
        line(dateTime(note.createdAt)),
        line(note.noteNumber, { bold: true }),
        line(noteLabel(note)),
        line(note.parentTicketNumber, { bold: true }),
        line(formatInBogota(note.parentSoldAt, "DD/MM/YYYY")),
        line(note.createdBy),
        line(formatPesos(note.total), { bold: true, ...redBelowZero(note.total) }),
      ],
      { fontSize: 7.2 },
    ),
  )
  return [
    section(
      "Ajustes de ventas de otros meses",
      `Notas registradas en ${month} que corrigen ventas de otro mes. Se listan aparte porque su ticket no pertenece a este extracto.`,
      18,
    ),
    EXTERNAL_NOTES.table(rows),
  ]
}

/**
 * Each detail is built only when its value exists, so a company without a tax number leaves no
 * bare "NIT:" label.
 */
const heading = (company: CompanyIdentity | null, month: string, generatedAt: string): Content =>
  documentHead({
    issuer: companyNameOf(company),
    details: [
      company?.document_number && `NIT: ${company.document_number}`,
      company?.address,
      company?.phone_number && `Tel: ${company.phone_number}`,
    ],
    kind: "EXTRACTO DE",
    title: "VENTAS",
    titleSize: 19,
    under: [
      line(month, { bold: true, fontSize: 11 }),
      {
        text: ["Emitido ", { text: formatInBogota(generatedAt, "DD MMM YYYY · hh:mm a"), bold: true }],
        fontSize: 7.5,
        color: muted,
        marginTop: 2,
      },
    ],
  })

const CARD_PADDING = 10

function summaryCards({ summary }: SalesStatement): Content {
  const { salesCount } = summary
  const cards = [
    ["Total vendido", formatPesos(summary.total), `${formatCount(salesCount, "venta", "ventas")} en el mes`],
    ["Ganancia", formatPesos(summary.profit), "Sobre el total vendido"],
    ["Margen", formatMargin(summary.margin), "Promedio del mes"],
  ] as const
  // Three columns, each a table with a single cell, since a table can have a frame and a fill
  // where plain text cannot. The first card is set apart by its fill and a thicker, darker frame.
  return {
    columnGap: 10,
    marginTop: 10,
    columns: cards.map(([label, value, hint], place) => ({
      table: {
        widths: ["*"],
        body: [
          [
            [
              capitals(label, { fontSize: 6.5, characterSpacing: 0.5, color: muted }),
              line(value, { bold: true, fontSize: 12, marginTop: 3 }),
              line(hint, { fontSize: 7, color: muted, marginTop: 1 }),
            ],
          ],
        ],
      },
      layout: layout({
        fillColor: place === 0 ? headBand : undefined,
        hLineWidth: () => (place === 0 ? 1 : 0.5),
        vLineWidth: () => (place === 0 ? 1 : 0.5),
        hLineColor: () => (place === 0 ? ink : divider),
        vLineColor: () => (place === 0 ? ink : divider),
        paddingLeft: () => CARD_PADDING,
        paddingRight: () => CARD_PADDING,
        paddingTop: () => 8,
        paddingBottom: () => 6,
      }),
    })),
  }
}

/**
 * Flattens each pair into a normal label and a bold number within one line of text. The spaces at
 * the start of the later labels are the gaps between the pairs, and preserveLeadingSpaces keeps
 * pdfmake from trimming them.
 */
const counts = ({ summary }: SalesStatement): Content => [
  {
    text: [
      ["Ventas a crédito: ", summary.creditsCount],
      ["      Anuladas: ", summary.voidedCount],
      ["      Notas de ajuste: ", summary.notesCount],
    ].flatMap(([label, count]) => [String(label), { text: String(count), bold: true, color: ink }]),
    preserveLeadingSpaces: true,
    fontSize: 7.5,
    color: muted,
    margin: [0, 9, 0, 6],
  },
  rule(WIDTH, 0.5, divider),
]

/** A month's statement, ready to print. */
export function SalesStatementPdf({
  statement,
  company,
  generatedAt,
}: {
  statement: SalesStatement
  /**
   * May be null. The name then comes from companyNameOf alone, and the letterhead gets no tax
   * number, address or phone.
   */
  company: CompanyIdentity | null
  /**
   * Passed in, so that building the document does not read the clock.
   */
  generatedAt: string
}): TDocumentDefinitions {
  const { monthLabel: month, sales, externalNotes } = statement
  const companyName = companyNameOf(company)
  // The two lists are tested separately: a month without sales can still have notes on other
  // sales, and then shows the empty message followed by those notes.
  return {
    info: {
      title: `Extracto de ventas · ${month} · ${companyName}`,
      author: companyName,
      creator: "Tendalix",
    },
    pageSize: "LETTER",
    pageOrientation: "landscape",
    pageMargins: [SIDE_MARGIN, 34, SIDE_MARGIN, 46],
    defaultStyle: { font: "Helvetica", fontSize: 8, color: ink },
    content: [
      heading(company, month, generatedAt),
      rule(WIDTH, 1.5, ink),
      summaryCards(statement),
      counts(statement),
      sales.length > 0 ? salesSection(statement) : noSales(month),
      externalNotes.length > 0 ? externalNotesSection(externalNotes, month) : [],
    ],
    // A function, because the number of pages is known only after the layout. A footer spans the
    // whole page, so it repeats the side margins to line up with the content, and it must fit in
    // the bottom margin of 46 points.
    footer: (page, pages) => ({
      stack: [
        rule(WIDTH, 0.5, divider),
        {
          columns: [
            line(`${companyName} · Extracto de ventas ${month}`),
            line(`Página ${page} de ${pages}`, { alignment: "right" }),
          ],
          marginTop: 5,
        },
      ],
      fontSize: 6.8,
      color: muted,
      margin: [SIDE_MARGIN, 10, SIDE_MARGIN, 0],
    }),
  }
}
