/*
 * Turns the flat lines of a purchase history into tickets with totals, and its raw values into the
 * texts the view shows. Searching comes first and grouping second, so a ticket's total covers just
 * the lines that were handed in. Amounts stay decimal until the total is rounded.
 */
import type { PurchaseHistoryLine } from "../../../../common/access/customers.ts"
import { Decimal, roundMoney, roundToDecimals, sum } from "../../../../common/amounts.ts"
import { businessToday, dayOf, daysBefore } from "../../../../common/business-day.ts"
import { capitalize, formatInBogota } from "../../../../common/formats/date-time.ts"
import { formatCount, formatCurrency } from "../../../../common/formats/numbers.ts"
import { textFinder } from "../../../shell/text-finder.ts"

/** One ticket of a customer's history. */
export interface PurchaseHistoryGroup
  extends Pick<PurchaseHistoryLine, "invoiceId" | "ticketNumber" | "ticketType" | "createdAt"> {
  key: string
  lines: PurchaseHistoryLine[]
  total: number
}

export const lineAmount = ({ quantity, price }: PurchaseHistoryLine) => new Decimal(quantity).times(price)

/**
 * Rounded once, after adding: two lines of 1.005 make 2.01, where rounding each first would give
 * 2.02.
 */
const totalOf = (lines: PurchaseHistoryLine[]) => roundMoney(sum(lines.map(lineAmount)))

/**
 * The prefixes keep an invoice id 5 apart from a ticket number "5". Lines without an id are told
 * apart by their number alone.
 */
const ticketKey = ({ invoiceId, ticketNumber }: PurchaseHistoryLine) =>
  invoiceId ? `id:${invoiceId}` : `n:${ticketNumber}`

export const groupLinesByInvoice = (lines: PurchaseHistoryLine[]): PurchaseHistoryGroup[] =>
  Array.from(Map.groupBy(lines, ticketKey), ([key, lines]) => {
    // A group exists only because a line fell into it, so there is a first one. It speaks for the
    // whole ticket.
    const { invoiceId, ticketNumber, ticketType, createdAt } = lines[0]!
    return { key, invoiceId, ticketNumber, ticketType, createdAt, lines, total: totalOf(lines) }
  })

export const productLineFinder = textFinder<PurchaseHistoryLine>(({ productName }) => [productName])

/** "3 tickets · $ 45.000" */
export function historySummary(lines: PurchaseHistoryLine[]) {
  const tickets = new Set(lines.map(ticketKey)).size
  return `${formatCount(tickets, "ticket", "tickets")} · ${formatCurrency(totalOf(lines))}`
}

export function formatSaleDay(moment: string | undefined, now = new Date()) {
  const date = new Date(moment ?? Number.NaN)
  // A missing moment was turned into NaN above and ends here together with an unreadable one.
  if (Number.isNaN(date.getTime())) return "—"
  const [day, today] = [dayOf(date), businessToday(now)]
  if (day === today) return "Hoy"
  if (day === daysBefore(today, 1)) return "Ayer"
  // Seen from 10 March 2025, 8 March reads "Sáb 8 mar", and the last day of 2024 reads "31 dic
  // 2024".
  return capitalize(formatInBogota(date, day.slice(0, 4) === today.slice(0, 4) ? "ddd D MMM" : "D MMM YYYY"))
}

export const formatSaleTime = (moment: string) => formatInBogota(moment, "h:mm a")

const TICKET_TYPE_LABELS: Record<string, string> = { SALE: "Venta", ORDER: "Pedido", LOAN: "Préstamo" }

export const ticketTypeLabel = (type: string) => TICKET_TYPE_LABELS[type] ?? "Ticket"

export const formatProfit = (profit: number) => `${profit < 0 ? "" : "+"}${formatCurrency(profit)}`

const marginTone = (margin: number) => (margin >= 30 ? "good" : margin >= 15 ? "fair" : "low")

/** None for what is no number. The tone goes by the figure that is shown. */
export function describeMargin(margin: PurchaseHistoryLine["margin"]) {
  // Null passes as 0 and shows "0.0%", while undefined becomes NaN and stops here.
  if (!Number.isFinite(Number(margin))) return undefined
  // Rounded before `toFixed`, which would cut 12.45 to 12.4 because its binary value lies just
  // below.
  const shown = roundToDecimals(Number(margin), 1)
  return { text: `${shown.toFixed(1)}%`, tone: marginTone(shown) } as const
}
