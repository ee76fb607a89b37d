/*
 * Narrows a reply of purchases to the rows a page shows and adds up what those rows come to.
 * `purchaseFinder` takes the reply once and hands back a function that applies the search, the
 * days and the view. `summarizePurchases` then works on whatever rows it is given, so its figures
 * describe the listed purchases and not the whole reply. The ratio and the subtitle are derived
 * from that summary and from the filters. Nothing here keeps state between calls, and lateness is
 * judged against a `now` that callers may pass in.
 */
import { addStoredMoney, centsOf } from "../../../common/amounts.ts"
import { readDay, startOfDay } from "../../../common/business-day.ts"
import { formatRangeLabel } from "../../../common/formats/date-ranges.ts"
import { formatDayText } from "../../../common/formats/date-time.ts"
import { isOverdue } from "../../../common/purchasing/payment-due.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { clampRatio } from "../../shell/kit/figures/progress-bar.tsx"
import { textFinder } from "../../shell/text-finder.ts"
import { freightBalance, purchaseBalance } from "../purchase-balances.ts"

export const VIEW_OPTIONS = [
  { value: "OWED", label: "Por pagar" },
  { value: "OVERDUE", label: "Vencidas" },
  { value: "ALL", label: "Todas" },
] as const

export type PurchaseListView = (typeof VIEW_OPTIONS)[number]["value"]

/** The days are those of the shop; an empty one leaves its end open. */
export interface PurchaseFilters {
  dateFrom: string
  dateTo: string
  search: string
}

export const DEFAULT_FILTERS: PurchaseFilters = { dateFrom: "", dateTo: "", search: "" }

const textsOf = ({ purchase_number, supplier_name, created_by }: PurchaseView) => [
  purchase_number,
  supplier_name,
  created_by,
]

/** Prepared once for a reply; what it answers is in the reply's order. */
export function purchaseFinder(purchases: readonly PurchaseView[]) {
  const find = textFinder(textsOf)(purchases)
  // The default `now` is taken at each call, so a finder prepared hours ago still judges lateness
  // by the present moment.
  return ({ dateFrom, dateTo, search }: PurchaseFilters, view: PurchaseListView, now = new Date()) => {
    const [first, last] = [readDay(dateFrom), readDay(dateTo)]
    const from = first ? startOfDay(first.toString()).getTime() : Number.NEGATIVE_INFINITY
    // The end is exclusive and lies at the start of the following day: with `dateTo` on 31 March
    // the limit is the start of 1 April, so a purchase registered at 23:59 on the 31st still
    // counts.
    const until = last ? startOfDay(last.add({ days: 1 }).toString()).getTime() : Number.POSITIVE_INFINITY
    const isRegisteredThen = ({ created_at }: PurchaseView) => {
      // An unreadable date gives NaN, which fails both comparisons, so such a purchase drops out
      // as soon as either end is set.
      const registered = Date.parse(created_at)
      return registered >= from && registered < until
    }
    let found = find(search)
    if (first || last) found = found.filter(isRegisteredThen)
    // "OWED" and "ALL" need no step here, because they differ in what the hook asks the service
    // for.
    if (view === "OVERDUE") found = found.filter((purchase) => isPastDue(purchase, now))
    return found
  }
}

const isPastDue = (purchase: PurchaseView, now: Date) =>
  isOverdue(purchase.payment_due_at, purchaseBalance(purchase), now)

export function summarizePurchases(purchases: readonly PurchaseView[], now = new Date()) {
  // `|| 0` turns an amount that isn't a number into nothing, so that one bad row can't make the
  // whole sum NaN.
  const sumOf = (amountOf: (purchase: PurchaseView) => number) =>
    addStoredMoney(purchases.map((purchase) => Number(amountOf(purchase)) || 0))
  const received_count = purchases.filter(({ status }) => status === "RECEIVED").length
  const overdue = purchases.filter((purchase) => isPastDue(purchase, now))
  const total_amount = sumOf(({ total }) => total)
  const total_balance = sumOf(purchaseBalance)
  // What was paid is the total less the balance, subtracted in cents to avoid binary fractions:
  // 100.30 less 40.10 is 10030 - 4010 = 6020, or 60.2. A balance above the total gives 0, not a
  // negative payment.
  return {
    total_count: purchases.length,
    received_count,
    pending_count: purchases.length - received_count,
    total_amount,
    iva_total: sumOf(({ iva_total }) => iva_total),
    total_balance,
    total_paid: Math.max(centsOf(total_amount) - centsOf(total_balance), 0) / 100,
    overdue_count: overdue.length,
    overdue_balance: addStoredMoney(overdue.map(purchaseBalance)),
    carrier_balance: sumOf(freightBalance),
  }
}

export type PurchaseListSummary = ReturnType<typeof summarizePurchases>

/** From 0 to 1. */
export const paidRatio = ({ total_paid, total_amount }: PurchaseListSummary) =>
  clampRatio(total_paid / total_amount)

const FULL_DAY = "D [de] MMMM [de] YYYY"

function rangeText({ dateFrom: from, dateTo: to }: PurchaseFilters) {
  if (from && to) return formatRangeLabel({ from, to })
  if (from) return `Desde el ${formatDayText(from, FULL_DAY)}`
  // With neither end set this returns the empty `to`, which lets the subtitle fall back to "Todas
  // las fechas".
  return to && `Hasta el ${formatDayText(to, FULL_DAY)}`
}

/** "Desde el 3 de marzo de 2025 · Por pagar" */
export const purchasesSubtitle = (filters: PurchaseFilters, view: PurchaseListView) =>
  `${rangeText(filters) || "Todas las fechas"} · ${VIEW_OPTIONS.find(({ value }) => value === view)?.label ?? "Todas"}`
