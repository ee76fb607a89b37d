/*
 * Reads the closure, the summary and the hourly sales of a day, and the closure of all businesses
 * at once. Each hook caches by date. The keys start with either "daily-closure" or "dashboard", so
 * that all readings of one group can be refreshed by that first word.
 */
import { useQuery } from "@tanstack/react-query"
import { businessToday, type DayText } from "../../../common/business-day.ts"
import type { DailyClosureReport } from "../../../common/reports/daily-closure.ts"
import type { ClosureFigures } from "../../../common/reports/day-breakdown.ts"
import type { SalesByHourReport } from "../../../common/reports/performance.ts"
import type { TodaySummary } from "../../../common/reports/today-summary.ts"
import { api, payloadOf } from "../../shell/http/api.ts"

/**
 * Stands apart from its hook, so that a closure can also be fetched outside a component.
 */
export const getDailyClosure = (date: DayText) =>
  payloadOf(api.get<DailyClosureReport>("/reports/daily-closure", { params: { date } }))

export const getDaySummary = (date: DayText) =>
  payloadOf(api.get<TodaySummary>("/dashboard/today", { params: { date } }))

/** The closure of a day; an empty text stands for today. */
export function useDailyClosure(day: DayText) {
  // Settled before the key is built, so that no day and today's date share one cached answer
  // instead of being read twice.
  const date = day || businessToday()
  return useQuery({ queryKey: ["daily-closure", date], queryFn: () => getDailyClosure(date) })
}

export const useDaySummary = (date: DayText) =>
  useQuery({ queryKey: ["dashboard", "today", date], queryFn: () => getDaySummary(date) })

export const useSalesByHour = (date: DayText) =>
  useQuery({
    queryKey: ["dashboard", "sales-by-hour", date],
    queryFn: () => payloadOf(api.get<SalesByHourReport>("/reports/sales-by-hour", { params: { date } })),
  })

export interface BranchClosure {
  companyId: number
  name: string
  isBranch: boolean
  /**
   * Has the same shape as the totals, so one calculation serves both.
   */
  closure: ClosureFigures
}

interface BranchesClosure {
  /** All businesses as if they were one. */
  totals: ClosureFigures
  branches: BranchClosure[]
}

/** Only the cloud service knows more than one business. */
export const useBranchesClosure = (date: DayText) =>
  useQuery({
    queryKey: ["daily-closure", "branches", date],
    // "branches" stands in the key where useDailyClosure puts its date, which keeps the two
    // answers apart although they share the first word.
    queryFn: () =>
      payloadOf(api.get<BranchesClosure>("/reports/daily-closure/branches", { params: { date } })),
  })
