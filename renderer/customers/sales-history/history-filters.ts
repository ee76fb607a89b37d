/*
 * Narrows a customer's tickets by invoice number, product and day, and sums up those it is handed.
 * applyFilters passes the tickets through two text finders in turn and then through the date
 * limits, so a ticket must meet every filter. The display helpers for decimals and profit colour
 * are shared with the table and the chart.
 */
import type { CustomerTicket } from "../../../common/access/customers.ts"
import { marginOf, roundMoney, roundToDecimals, sum } from "../../../common/amounts.ts"
import { readDay } from "../../../common/business-day.ts"
import { textFinder } from "../../shell/text-finder.ts"

export const INITIAL_FILTERS = { productSearch: "", invoiceNumber: "", startDate: "", endDate: "" }
export type HistoryFilters = typeof INITIAL_FILTERS

/**
 * Midnight at the start of the day in this machine's zone; no day gives undefined, which the
 * caller turns into an open end.
 */
const startOf = (day: Temporal.PlainDate | undefined) =>
  day?.toZonedDateTime(Temporal.Now.timeZoneId()).epochMilliseconds

const numberFinder = textFinder<CustomerTicket>(({ invoiceNumber }) => [invoiceNumber])
const productFinder = textFinder<CustomerTicket>(({ productNames }) => productNames)

/** Days are this machine's, as in the table's own column. */
export function applyFilters(invoices: readonly CustomerTicket[], filters: HistoryFilters) {
  const from = startOf(readDay(filters.startDate)) ?? Number.NEGATIVE_INFINITY
  // The limit is the start of the day after, and is itself excluded. An end of 10 March takes in
  // all of the 10th, and adding a calendar day holds even where clocks change and a day is not 24
  // hours long.
  const until = startOf(readDay(filters.endDate)?.add({ days: 1 })) ?? Number.POSITIVE_INFINITY
  const numbered = numberFinder(invoices)(filters.invoiceNumber)
  return productFinder(numbered)(filters.productSearch).filter(({ createdAt }) => {
    const moment = Date.parse(createdAt)
    return moment >= from && moment < until
  })
}

export function computeSummary(invoices: readonly CustomerTicket[]) {
  const totalSales = roundMoney(sum(invoices.map(({ total }) => total)))
  // The margin below is worked from both totals, not averaged over tickets, so large sales weigh
  // more.
  const totalProfit = roundMoney(sum(invoices.map(({ profit }) => profit)))
  return {
    salesCount: invoices.length,
    totalSales,
    totalProfit,
    averageMargin: marginOf(totalProfit, totalSales),
    /** Lines, not units. */
    totalProductsSold: invoices.reduce((lines, { productNames }) => lines + productNames.length, 0),
  }
}

/** "12.50": this window writes its fixed decimals with a point. */
export const withDecimals = (value: number, decimals: number) =>
  roundToDecimals(value, decimals).toFixed(decimals)

export const profitColor = (profit: number) => (profit > 0 ? "is-good" : profit < 0 ? "is-bad" : "quiet")
