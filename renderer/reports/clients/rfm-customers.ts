/*
 * Sorts customers into segments by how they buy, orders the list for the table and adds up its
 * figures. The server's row already says whether a customer is overdue; segmentOf turns that and
 * the number of purchase days into one segment, and summarize counts these while it sums money and
 * tickets. The functions are pure: they leave the given rows and arrays as they are. The order of
 * the bar is set once, and the filter options follow it.
 */
import { addStoredMoney, Decimal, roundMoney, roundToDecimals } from "../../../common/amounts.ts"
import { compareTexts } from "../../../common/catalogue/names.ts"
import type { CustomerRfmRow } from "../../../common/reports/customer-rfm.ts"
import type { Sorting } from "../../shell/kit/lists/sorting.ts"

export type RfmSegment = "loyal" | "regular" | "single" | "at_risk"

export const segmentOf = ({
  overdue,
  purchaseDates,
}: Pick<CustomerRfmRow, "overdue" | "purchaseDates">): RfmSegment => {
  // Being overdue outranks any number of purchases: with nine purchase days a customer is still at
  // risk, so the other three segments hold only those who are not overdue.
  if (overdue) return "at_risk"
  if (purchaseDates >= 3) return "loyal"
  return purchaseDates === 2 ? "regular" : "single"
}

export const SEGMENT_BAR: { key: RfmSegment; label: string; tone: string }[] = [
  { key: "loyal", label: "Recurrentes", tone: "hsl(var(--primary))" },
  { key: "regular", label: "Ocasionales", tone: "hsl(var(--primary) / 0.45)" },
  { key: "single", label: "Una compra", tone: "hsl(var(--muted-foreground) / 0.3)" },
  { key: "at_risk", label: "En riesgo", tone: "hsl(var(--warning-fill))" },
]

export const SEGMENT_FILTERS: { value: RfmSegment | "all"; label: string }[] = [
  { value: "all", label: "Todos" },
  ...SEGMENT_BAR.map(({ key, label }) => ({ value: key, label })),
]

/** How much of the time after which a customer counts as lost has passed, 1 being all of it. */
export const cycleProgress = ({ daysSinceLast, avgPeriodDays }: CustomerRfmRow) =>
  avgPeriodDays ? daysSinceLast / (1.5 * avgPeriodDays) : 0

/**
 * Each compares upwards, and sortCustomers swaps the arguments to turn it round. The keys must
 * match the ids of the headers in RFMTable.
 */
const COMPARATORS: Record<string, (a: CustomerRfmRow, b: CustomerRfmRow) => number> = {
  name: (a, b) => compareTexts(a.customerName, b.customerName),
  purchases: (a, b) => a.purchaseDates - b.purchaseDates,
  // All are counted to the same day.
  last: (a, b) => b.daysSinceLast - a.daysSinceLast,
  recency: (a, b) => cycleProgress(a) - cycleProgress(b),
  total: (a, b) => a.totalAmount - b.totalAmount,
}

const byDefault = (a: CustomerRfmRow, b: CustomerRfmRow) =>
  Number(b.overdue) - Number(a.overdue) || b.totalAmount - a.totalAmount

/** Who bought once has no rhythm, and so stands last in either direction. */
const lacksRhythm = (id: string, { avgPeriodDays }: CustomerRfmRow) =>
  Number(id === "recency" && avgPeriodDays === null)

/** Without a column to sort by, those at risk come first, then who bought most. */
export function sortCustomers<Row extends CustomerRfmRow>(
  customers: readonly Row[],
  [first]: Sorting,
): Row[] {
  // No sorting and an id without a comparator both end in the default order; only the first entry
  // of the sorting counts.
  const compare = first && COMPARATORS[first.id]
  if (!compare) return customers.toSorted(byDefault)
  const { id, desc } = first
  // The check for a rhythm stands outside the swap for direction, or else sorting downwards would
  // bring those without one to the top. Equal rows fall back to the id, upwards in both
  // directions, so that their order does not depend on how they arrived.
  return customers.toSorted(
    (a, b) =>
      lacksRhythm(id, a) - lacksRhythm(id, b) ||
      (desc ? compare(b, a) : compare(a, b)) ||
      a.customerId - b.customerId,
  )
}

export function summarize(customers: readonly CustomerRfmRow[]) {
  const segments: Record<RfmSegment, number> = { at_risk: 0, loyal: 0, single: 0, regular: 0 }
  let tickets = 0
  for (const customer of customers) {
    segments[segmentOf(customer)]++
    tickets += customer.ticketCount
  }
  const amount = addStoredMoney(customers.map(({ totalAmount }) => totalAmount))
  // A row without a profit adds nothing to the sum but still counts in the amount.
  const profit = addStoredMoney(customers.map(({ totalProfit }) => totalProfit ?? 0))
  return {
    count: customers.length,
    amount,
    profit,
    margin: amount > 0 ? roundToDecimals(new Decimal(profit).times(100).div(amount), 1) : 0,
    averageTicket: tickets > 0 ? roundMoney(new Decimal(amount).div(tickets)) : 0,
    segments,
  }
}

export type RfmTotals = ReturnType<typeof summarize>
