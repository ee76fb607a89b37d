/*
 * Builds the data behind a monthly sales statement, with no drawing or fetching. One part turns
 * the server's month counts into a gapless list of options and picks the default. The other,
 * buildStatement, attaches notes to their sales, maps both to display values and sets the server's
 * totals beside sums of the listed sales. Each sale takes its notes out of a shared map, so
 * whatever is left at the end is a note without a listed sale.
 */
import { addMoney, addStoredMoney, percentOf } from "../../../../common/amounts.ts"
import { businessToday } from "../../../../common/business-day.ts"
import type { NoteType, OperationType } from "../../../../common/enumerations.ts"
import { capitalize } from "../../../../common/formats/date-time.ts"
import { formatMonthLabel, type MonthText, monthOf, shiftMonth } from "../../../../common/formats/months.ts"
import type {
  SalesMonths,
  SalesReportRow,
  SalesReportSummary,
} from "../../../../common/reports/sales-report.ts"
import { FINAL_CONSUMER } from "../../../../common/sales/ticket-view.ts"
import { displayProfitOf, displayTotalOf, isSaleRow, notesByTicket } from "../sales-rows.ts"

export interface StatementMonthOption {
  month: MonthText
  label: string
  salesCount: number
}

export interface StatementNote {
  noteNumber: string
  noteType: NoteType
  /**
   * Null leaves the label to the note type.
   */
  operationType: OperationType | null
  /** With its sign, as the profit. */
  total: number
  profit: number
  createdAt: string
  createdBy: string
}

/** Total and profit are those that its notes leave it. */
export interface StatementSale {
  ticketNumber: string
  soldAt: string
  customerName: string
  createdBy: string
  total: number
  profit: number
  /**
   * Computed from the total and profit after notes, not taken from the row.
   */
  margin: number
  kind: string
  paymentLabel: string
  isVoided: boolean
  notes: StatementNote[]
}

/** A note of the month on a sale of another. */
export interface ExternalNote extends StatementNote {
  parentTicketNumber: string
  /**
   * Undefined where the row does not carry the date.
   */
  parentSoldAt: string | undefined
}

export interface SalesStatement {
  monthLabel: string
  /** The server's own figures, so that the statement cannot drift from the other reports. */
  summary: {
    salesCount: number
    /**
     * Counted from the listed sales, without the voided ones.
     */
    creditsCount: number
    voidedCount: number
    notesCount: number
    total: number
    profit: number
    margin: number
  }
  /** How the sales listed add up to the total. */
  breakdown: {
    liveSales: number
    voidedWithNote: number
    /**
     * Already contained in the sales' totals, so it is not a further term of the sum.
     */
    notesAdjustment: number
    /** What the server's total counts and no listed sale does. */
    difference: number
  }
  /** Oldest first, as every list here. */
  sales: StatementSale[]
  externalNotes: ExternalNote[]
}

/** "Marzo 2025" */
const labelOf = (month: MonthText) => capitalize(formatMonthLabel(month))

/** Every month from the first with sales to the last, those without any too. */
export function buildMonthOptions(entries: SalesMonths["months"]): StatementMonthOption[] {
  // Entries that are not a real year and month, such as "2025-13", are dropped before the loop
  // below can use them as a start or an end. If a month comes twice, its last count stays.
  const counts = new Map(
    entries
      .filter(({ month }) => /^\d{4}-(0[1-9]|1[0-2])$/.test(month))
      .map(({ month, salesCount }) => [month, salesCount]),
  )
  // Sorting as text is sorting by time here, because year and month have a fixed width.
  const months = [...counts.keys()].sort()
  const options: StatementMonthOption[] = []
  // Walks month by month and fills the gaps with 0: 2024-11 and 2025-02 give four options, with
  // December and January empty. Without entries the first month is undefined and the loop does not
  // start.
  for (let month = months[0]; month && month <= months.at(-1)!; month = shiftMonth(month, 1))
    options.push({ month, label: labelOf(month), salesCount: counts.get(month) ?? 0 })
  return options
}

/** This month, or the latest that there is. */
export function defaultSelectedMonth(
  options: readonly StatementMonthOption[],
  today: MonthText = monthOf(businessToday()),
): MonthText[] {
  // The options are in ascending order, so the last one is the latest. An empty list gives an
  // empty selection.
  const option = options.find(({ month }) => month === today) ?? options.at(-1)
  return option ? [option.month] : []
}

/**
 * Compares plain text without locale rules, so dates sort correctly only when they share one
 * format that runs from year to second.
 */
const byText = (a: string, b: string) => (a < b ? -1 : Number(a > b))
const byCreation = (a: { createdAt: string }, b: { createdAt: string }) => byText(a.createdAt, b.createdAt)

/**
 * "||" replaces empty text as well as null. A missing note type is taken as CREDIT. The amounts
 * prefer the signed figures, which are for display and are not the ones mapSale adds up.
 */
const mapNote = (row: SalesReportRow): StatementNote => ({
  noteNumber: row.noteNumber || row.ticketNumber,
  noteType: row.noteType ?? "CREDIT",
  operationType: row.operationType,
  total: displayTotalOf(row),
  profit: displayProfitOf(row),
  createdAt: row.createdAt,
  createdBy: row.createdBy || "—",
})

const PAYMENT_LABELS = {
  CASH: "Contado",
  TRANSFER: "Consignación",
  MIXED: "Pago mixto",
  CREDIT: "Crédito",
  UNDEFINED: "Sin definir",
}

/**
 * A sale of 100,000 with a note of -20,000 comes out at 80,000. The sum uses consolidatedTotal and
 * not the displayed total: where the ticket already includes its notes, adding the signed amount
 * would count them twice. Credit takes precedence over both the order type and the payment type in
 * the labels.
 */
function mapSale(row: SalesReportRow, noteRows: readonly SalesReportRow[]): StatementSale {
  const { isCredit, ticketType } = row
  // What each note adds to its ticket: nothing where the ticket came with its notes.
  const adjustment = addMoney(...noteRows.map((note) => note.consolidatedTotal))
  const total = addMoney(row.consolidatedTotal, adjustment)
  const profit = addMoney(row.profit, ...noteRows.map((note) => note.profit))
  return {
    ticketNumber: row.saleNumber || row.ticketNumber,
    soldAt: row.soldAt ?? row.createdAt,
    customerName: row.customerName || FINAL_CONSUMER,
    createdBy: row.createdBy || "—",
    total,
    profit,
    margin: percentOf(profit, total),
    kind: isCredit ? "Crédito" : ticketType === "ORDER" ? "Pedido" : "Venta",
    paymentLabel: isCredit ? "Crédito" : (PAYMENT_LABELS[row.paymentType] ?? PAYMENT_LABELS.UNDEFINED),
    isVoided: row.isDeleted,
    notes: noteRows.map(mapNote).sort(byCreation),
  }
}

export function buildStatement(
  month: MonthText,
  rows: readonly SalesReportRow[],
  summary: SalesReportSummary,
): SalesStatement {
  // Must be a map of its own, because the sales below delete from it as they claim their notes.
  const unclaimed = notesByTicket(rows)
  const sales = rows
    .filter((row) => isSaleRow(row, summary.include_orders_in_reports))
    .map((row) => {
      const notes = unclaimed.get(row.id) ?? []
      // Without this the note would be listed under its sale and again among the external notes.
      unclaimed.delete(row.id)
      return mapSale(row, notes)
    })
    .sort((a, b) => byText(a.soldAt, b.soldAt) || byText(a.ticketNumber, b.ticketNumber))
  // Has to run after the sales are mapped, since before that no note has been claimed.
  const externalNotes = [...unclaimed.values()].flat().map((row) => ({
    ...mapNote(row),
    parentTicketNumber: row.parentTicketNumber || "—",
    parentSoldAt: row.parentSoldAt,
  }))

  const totalOf = (some: { total: number }[]) => addStoredMoney(some.map(({ total }) => total))
  // A voided sale without a note enters neither this sum nor the next. Whatever the server counts
  // beyond both ends up in the difference: revenue of 120,000 against live sales of 130,000 and
  // voided ones of 0 gives -10,000.
  const liveSales = totalOf(sales.filter(({ isVoided }) => !isVoided))
  const voidedWithNote = totalOf(sales.filter(({ isVoided, notes }) => isVoided && notes.length > 0))
  return {
    monthLabel: labelOf(month),
    summary: {
      salesCount: summary.total_sales_count,
      creditsCount: sales.filter(({ kind, isVoided }) => kind === "Crédito" && !isVoided).length,
      voidedCount: summary.total_voided_count,
      notesCount: summary.total_notes_count,
      total: summary.total_revenue,
      profit: summary.total_profit,
      margin: percentOf(summary.total_profit, summary.total_revenue),
    },
    breakdown: {
      liveSales,
      voidedWithNote,
      notesAdjustment: totalOf(sales.flatMap(({ notes }) => notes)),
      difference: addMoney(summary.total_revenue, -liveSales, -voidedWithNote),
    },
    sales,
    externalNotes: externalNotes.sort(byCreation),
  }
}

export const statementFileName = (month: MonthText) => `extracto-ventas-${month}.pdf`

/**
 * Needs at least one month. Only the ends are named, so January and March 2025 give
 * "extractos-ventas-2025-01_a_2025-03.zip" whether or not February is inside.
 */
export function statementZipName(months: readonly MonthText[]) {
  // toSorted returns a copy, so the caller's list keeps its order.
  const inOrder = months.toSorted()
  return `extractos-ventas-${inOrder[0]}_a_${inOrder.at(-1)}.zip`
}
