import type { DayText } from "../business-day.ts"
import type { DateRange } from "../formats/date-ranges.ts"

export interface PerformanceFigures {
  /** Net of notes. A sale on credit counts whole on its day, and orders where the business says so. */
  sales: number
  profit: number
  expenses: number
  /** These two are parts of `sales`. */
  credits: number
  orders: number
}

export interface PerformanceReport extends DateRange {
  /** One for every day, oldest first. */
  series: ({ date: DayText } & PerformanceFigures)[]
  totals: PerformanceFigures & { margin: number }
}

/** By what was collected: a sale on credit counts as it is paid, and orders never do. */
export interface ExpenseImpactSummary extends DateRange {
  sales: number
  profit: number
  expenses: number
  cost: number
}

/** The tickets' own totals, without their notes. */
export interface SalesByHourReport {
  date: DayText
  /** All 24, on the shop's clock. */
  hours: { hour: number; total: number; count: number }[]
  total: number
  count: number
}
