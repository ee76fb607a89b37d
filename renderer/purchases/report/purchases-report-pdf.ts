/*
 * Lays out the purchases report as a pdfmake document definition. Groups, balances and totals come
 * ready in the report; here they are only formatted and placed: letterhead, criteria, summary
 * cards, one block per supplier and the grand totals. Column widths are worked out in points from
 * shares of the page, less the cell padding, so the tables fill the space between the margins.
 * Nearly all tables start from one borderless layout and add the lines and tints they need. In
 * pdfmake a cell that spans columns must be followed by a placeholder for each column it covers,
 * hence the empty strings in the rows.
 */
import type {
  Content,
  ContentText,
  CustomTableLayout,
  TableCell,
  TDocumentDefinitions,
} from "pdfmake/interfaces.js"
import type { DayText } from "../../../common/business-day.ts"
import { formatDayText, formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { SupplierPaymentAccount } from "../../../common/purchasing/suppliers.ts"
import { companyNameOf, documentHead, numberedFooter } from "../../shell/pdf/letterhead.ts"
import { line, PDF_COLORS, rule } from "../../shell/pdf/pdf-parts.ts"
import {
  DATE_FIELD_LABEL,
  isOwed,
  type PurchasesReportData,
  type PurchasesReportFilters,
  type ReportedPurchase,
  SORT_LABEL,
  STATUS_LABEL,
  type SupplierReportGroup,
} from "./purchases-report.ts"

const { ink, strong, muted, faint, divider, headBand, rowTint } = PDF_COLORS
const OWED = "#B91C1C"
const PAID = "#15803D"

// In points, on US Letter.
const MARGIN = 36
/**
 * A Letter page is 612 points wide, which leaves 540 between the margins.
 */
const WIDTH = 612 - 2 * MARGIN
/**
 * Used twice, and the two must agree: the layout adds it on both sides of a cell, and `widthsOf`
 * takes it off the column's share.
 */
const CELL_PADDING = 4

type Style = Omit<ContentText, "text"> & { colSpan?: number; width?: number | "auto" }

/** A title in small capitals. */
const capitals = (text: string, style?: Style) =>
  line(text.toUpperCase(), { bold: true, fontSize: 6.5, color: muted, ...style })

/**
 * What a table passes in `more` is spread last and so replaces the default of the same name.
 */
const layout = (more: CustomTableLayout): CustomTableLayout => ({
  vLineWidth: () => 0,
  hLineWidth: () => 0,
  hLineColor: () => divider,
  vLineColor: () => divider,
  paddingLeft: () => CELL_PADDING,
  paddingRight: () => CELL_PADDING,
  paddingTop: () => 4,
  paddingBottom: () => 2.5,
  ...more,
})

/** For tables whose columns are given in per cent of the page's width. */
const widthsOf = (shares: readonly number[], width = WIDTH) =>
  shares.map((share) => (share / 100) * width - 2 * CELL_PADDING)

/** "05-03-2025 02:07 PM" */
const fmtDate = (moment: string) => formatInMachineZone(moment, "DD-MM-YYYY hh:mm A")

/**
 * An empty day means that end of the range is open, and the given word stands in for it.
 */
const formatDay = (day: DayText, open: string) => (day ? formatDayText(day, "DD MMM YYYY") : open)

/**
 * With both ends empty this reads "Inicio — Hoy".
 */
const formatRange = ({ dateFrom, dateTo }: PurchasesReportFilters) =>
  `${formatDay(dateFrom, "Inicio")} — ${formatDay(dateTo, "Hoy")}`

function criteria({ filters }: PurchasesReportData): Content {
  const cell = (label: string, value: string): TableCell => ({
    columns: [capitals(label, { width: 70, marginTop: 2 }), line(value, { bold: true, fontSize: 9 })],
  })
  // The one point taken off the width makes room for the two outer borders of 0.5. Each half is
  // 269.5 less 8 of padding, and the whole comes to 540 again.
  return {
    marginTop: 12,
    table: {
      widths: widthsOf([50, 50], WIDTH - 1),
      body: [
        [capitals("Criterios del reporte", { colSpan: 2, color: strong }), ""],
        [cell("Rango", formatRange(filters)), cell("Filtrado", DATE_FIELD_LABEL[filters.dateField])],
        [cell("Estado", STATUS_LABEL[filters.status]), cell("Orden", SORT_LABEL[filters.sort])],
      ],
    },
    layout: layout({
      hLineWidth: (row) => (row === 2 ? 0 : 0.5),
      vLineWidth: (column) => (column === 1 ? 0 : 0.5),
      fillColor: (row) => (row === 0 ? headBand : null),
    }),
  }
}

/**
 * All four cards share one font size, so a single figure of 18 characters takes every one of them
 * from 13 down to 10.
 */
function summaryCards({ summary }: PurchasesReportData): Content {
  const cards = [
    [
      "Compras",
      formatNumber(summary.purchasesCount),
      formatCount(summary.suppliersCount, "proveedor", "proveedores"),
    ],
    ["Total comprado", formatCurrency(summary.grandTotal), "Suma de facturas"],
    ["Saldo proveedores", formatCurrency(summary.grandBalance), "Pendiente por pagar"],
    ["Saldo transportistas", formatCurrency(summary.carrierBalance), "Flete pendiente"],
  ] as const
  // A longer figure would push the last card off the page.
  const fontSize = cards.some(([, figure]) => figure.length > 17) ? 10 : 13
  // Each card is a table of one cell, which gives it a border. The three gaps of 8 leave 516
  // points, or 129 for each card.
  return {
    columnGap: 8,
    margin: [0, 10, 0, 6],
    columns: cards.map(([label, figure, hint]) => ({
      table: {
        widths: ["*"],
        body: [
          [
            [
              capitals(label),
              line(figure, { bold: true, fontSize, marginTop: 3 }),
              line(hint, { fontSize: 7, color: muted, marginTop: 1 }),
            ],
          ],
        ],
      },
      layout: layout({
        hLineWidth: () => 0.5,
        vLineWidth: () => 0.5,
        paddingLeft: () => 8,
        paddingTop: () => 7,
        paddingBottom: () => 5,
      }),
    })),
  }
}

/**
 * The count takes the width of its text and never wraps; the name has the rest of the line and may
 * wrap beside it.
 */
const supplierHead = ({ supplierId, supplierName, purchases }: SupplierReportGroup): Content => [
  {
    marginTop: 14,
    columnGap: 8,
    columns: [
      [
        line(supplierName, { bold: true, fontSize: 11 }),
        line(`ID interno: #${supplierId}`, { fontSize: 7, color: muted, marginTop: 1 }),
      ],
      capitals(formatCount(purchases.length, "factura", "facturas"), {
        width: "auto",
        noWrap: true,
        fontSize: 7,
        color: strong,
        marginTop: 4,
      }),
    ],
    marginBottom: 4,
  },
  rule(WIDTH, 1.2, ink),
]

/** A column: its head, its share of the width in per cent, and where its cells stand. */
type Column = readonly [head: string, share: number, alignment?: "right"]

/**
 * The shares add up to 100. The order is that of the cells in `accountRow`, and the title row of
 * the card spans these five columns, so all three change together.
 */
const ACCOUNT_COLUMNS: Column[] = [
  ["Entidad", 28],
  ["Tipo", 14],
  ["Nº cuenta", 22],
  ["Titular", 20],
  ["Convenio", 16],
]
/**
 * The shares add up to 100, and the order is that of the cells in `purchaseRow`. The total row
 * relies on the two amounts being last.
 */
const PURCHASE_COLUMNS: Column[] = [
  // Room for "COMP-KVR-12345" on one line: two would double the length of the report.
  ["Nº interno", 15],
  ["Factura Nº", 13],
  ["Registro", 17],
  ["Fecha factura", 17],
  ["Total", 19, "right"],
  ["Saldo", 19, "right"],
]
/**
 * The first column, for one, gets 15 per cent of 540, less 8: 73 points. Fixed widths let the two
 * tables of a supplier line up as if they were one.
 */
const PURCHASE_WIDTHS = widthsOf(PURCHASE_COLUMNS.map(([, share]) => share))

const headRow = (columns: Column[]): TableCell[] =>
  columns.map(([head, , alignment]) => capitals(head, { color: strong, alignment }))

/**
 * For the dash that stands in for a missing value.
 */
const NONE: Style = { bold: false, color: faint }

const accountRow = (account: SupplierPaymentAccount): TableCell[] => [
  line(account.entity_name, { bold: true }),
  line(account.account_type.toUpperCase()),
  line(account.account_number, { bold: true }),
  line(`${account.document_type} ${account.document_number}`, { bold: true }),
  account.agreement_number ? line(account.agreement_number, { bold: true }) : line("—", NONE),
]

/**
 * Without accounts the card keeps its title and shows one sentence in place of the column heads
 * and rows.
 */
function accountsCard({ accounts }: SupplierReportGroup): Content {
  // Spans of 3 and 2 cover the five columns, with the count in the fourth cell.
  const title = capitals("Información de pago", { color: strong, colSpan: 3 })
  // Blank rather than a count of zero, since the sentence below already says so.
  const count = capitals(accounts.length > 0 ? formatCount(accounts.length, "cuenta", "cuentas") : "", {
    colSpan: 2,
    alignment: "right",
  })
  const none: TableCell = {
    text: "El proveedor no tiene cuentas de pago registradas.",
    colSpan: ACCOUNT_COLUMNS.length,
    alignment: "center",
    italics: true,
    color: muted,
  }
  return {
    marginTop: 6,
    fontSize: 7.5,
    table: {
      widths: widthsOf(
        ACCOUNT_COLUMNS.map(([, share]) => share),
        WIDTH - 1,
      ),
      body: [
        [title, "", "", count, ""],
        ...(accounts.length > 0
          ? [headRow(ACCOUNT_COLUMNS), ...accounts.map(accountRow)]
          : [[none, "", "", "", ""]]),
      ],
    },
    layout: layout({
      hLineWidth: (row, { table }) => (row <= 1 || row === table.body.length ? 0.5 : 0),
      vLineWidth: (column) => (column === 0 || column === ACCOUNT_COLUMNS.length ? 0.5 : 0),
      // Row 0 is the title, row 1 the heads and row 2 the first account. The tint falls on rows 3,
      // 5 and so on: every second account.
      fillColor: (row) => (row === 0 ? headBand : row > 2 && row % 2 === 1 ? rowTint : null),
    }),
  }
}

/** Small enough for "COMP-KVR-12345" to stay on one line. */
const NUMBER: Omit<ContentText, "text"> = { fontSize: 7.2, marginTop: 1 }

/**
 * The colour of the balance follows `isOwed` rather than a comparison made here, so it keeps to
 * the report's own idea of what is owed.
 */
function purchaseRow(purchase: ReportedPurchase): TableCell[] {
  const { purchase_number, invoice_number, created_at, invoice_date, total, balance } = purchase
  return [
    line(purchase_number, { ...NUMBER, bold: true }),
    invoice_number ? line(invoice_number, NUMBER) : line("—", NONE),
    fmtDate(created_at),
    fmtDate(invoice_date),
    { text: formatCurrency(total), bold: true, alignment: "right" },
    {
      text: formatCurrency(balance),
      bold: true,
      alignment: "right",
      color: isOwed(balance) ? OWED : PAID,
    },
  ]
}

/**
 * The label covers the first four columns, so the two sums stand under "Total" and "Saldo".
 */
const totalRow = ({ supplierName, total, balance }: SupplierReportGroup): TableCell[] => [
  capitals(`Total ${supplierName}`, { colSpan: 4, fontSize: 8, color: ink, alignment: "right" }),
  "",
  "",
  "",
  ...[total, balance].map(
    (amount): TableCell => ({
      text: formatCurrency(amount),
      bold: true,
      fontSize: 9,
      alignment: "right",
    }),
  ),
]

/**
 * A row that doesn't fit moves to the next page whole.
 */
const purchasesTable = (body: TableCell[][], look: CustomTableLayout): Content => ({
  table: { dontBreakRows: true, widths: PURCHASE_WIDTHS, body },
  layout: layout(look),
})

/** The head of a supplier never stands at the foot of a page without a purchase under it. */
function supplierBlock(group: SupplierReportGroup, { includeSupplierInfo }: PurchasesReportFilters): Content {
  // The first purchase is set apart to be kept with the head. A group must hold at least one,
  // which the `first!` below relies on.
  const [first, ...others] = group.purchases.map(purchaseRow)
  // Two tables that look like one. The first part moves to the next page as a whole if it doesn't
  // fit; the second may break between its rows, so a long list still flows over pages.
  return [
    {
      unbreakable: true,
      stack: [
        supplierHead(group),
        includeSupplierInfo ? accountsCard(group) : [],
        {
          marginTop: 6,
          stack: [
            purchasesTable([headRow(PURCHASE_COLUMNS), first!], {
              fillColor: (row) => (row === 0 ? headBand : null),
            }),
          ],
        },
      ],
    },
    purchasesTable([...others, totalRow(group)], {
      // The last row is the total. Row 0 here is the supplier's second purchase, so tinting even
      // rows carries on from the plain first one. With four purchases, rows 0 and 2 are tinted and
      // row 3 is the total; with one, row 0 is already the total.
      fillColor: (row) => (row === others.length ? headBand : row % 2 === 0 ? rowTint : null),
      // No line under each row: those took a sixth of the time of a long report.
      hLineWidth: (row) => (row === others.length ? 0.75 : 0),
      // Colours the only line drawn, the one above the total, darker than the usual divider.
      hLineColor: () => strong,
    }),
  ]
}

function grandTotal({ summary }: PurchasesReportData): Content {
  // 280.8 points; the left margin of the remaining 259.2 pushes the box against the right edge.
  const boxWidth = 0.52 * WIDTH
  // The top margin lowers the smaller label to the middle of its amount: by 1 point for sizes 8
  // and 10, by 2.5 for 9 and 14.
  const row = (label: string, amount: number, labelSize: number, amountSize: number): TableCell[] => [
    capitals(label, { fontSize: labelSize, color: ink, marginTop: (amountSize - labelSize) / 2 }),
    { text: formatCurrency(amount), bold: true, fontSize: amountSize, alignment: "right" },
  ]
  return {
    unbreakable: true,
    margin: [WIDTH - boxWidth, 18, 0, 0],
    table: {
      widths: ["*", "auto"],
      body: [
        row("Saldo a transportistas", summary.carrierBalance, 8, 10),
        row("Saldo total a proveedores", summary.grandBalance, 8, 10),
        row("Total general comprado", summary.grandTotal, 9, 14),
      ],
    },
    layout: layout({
      // One entry for each of the four lines around three rows: a heavy one on top and a thin one
      // above the general total. Another row needs another entry.
      hLineWidth: (row) => [1.5, 0, 0.75, 0][row]!,
      hLineColor: () => ink,
      paddingTop: () => 5,
    }),
  }
}

/** Ready to print, for a report with at least one purchase. */
export function PurchasesReportPdf(report: PurchasesReportData): TDocumentDefinitions {
  // The company may be missing: the letterhead then shows a fixed text as issuer, and its details
  // are left without values.
  const { company, filters, groups, generatedAt } = report
  const companyName = companyNameOf(company)
  // The bottom margin is 44 rather than 36 because pdfmake draws the footer inside it.
  return {
    info: { title: `Reporte de Compras · ${companyName}`, author: companyName, creator: "Tendalix" },
    pageSize: "LETTER",
    pageMargins: [MARGIN, MARGIN, MARGIN, 44],
    defaultStyle: { font: "Helvetica", fontSize: 8.5, color: ink },
    content: [
      documentHead({
        issuer: company?.name.trim() || "Sin nombre de empresa",
        details: [
          company?.document_number && `NIT: ${company.document_number}`,
          company?.address,
          company?.phone_number && `Tel: ${company.phone_number}`,
          company?.email,
        ],
        kind: "REPORTE",
        title: "COMPRAS",
        under: {
          text: ["Emitido ", { text: formatInMachineZone(generatedAt, "DD MMM YYYY · hh:mm A"), bold: true }],
          fontSize: 7,
          color: muted,
          marginTop: 2,
        },
      }),
      rule(WIDTH, 1.5, ink),
      criteria(report),
      summaryCards(report),
      groups.map((group) => supplierBlock(group, filters)),
      grandTotal(report),
    ],
    footer: numberedFooter(companyName, WIDTH, MARGIN),
  }
}
