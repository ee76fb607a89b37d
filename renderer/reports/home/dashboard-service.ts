import { useQuery } from "@tanstack/react-query"
import type { DateRange } from "../../../common/formats/date-ranges.ts"
import type { BranchesDaySummary } from "../../../common/reports/branches-summary.ts"
import type { PerformanceReport } from "../../../common/reports/performance.ts"
import type { TodaySummary } from "../../../common/reports/today-summary.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { typedDay } from "../../shell/kit/fields/typed-day.ts"

const DASHBOARD_QUERY_KEYS = {
  today: ["dashboard", "today"],
  performance: (from: string, to: string) => ["dashboard", "performance", from, to] as const,
  branchesSummary: ["dashboard", "branches-summary"],
} as const

/** The windows of this machine tell each other of a sale; those of other tills are heard of only by asking. */
const LIVE = {
  refetchInterval: 60_000,
  // The next morning, yesterday's figures would pass for today's.
  meta: { inSnapshot: false },
}

const getPerformance = (range: DateRange) =>
  payloadOf(api.get<PerformanceReport>("/dashboard/performance", { params: { ...range } }))

const getTodaySummary = () => payloadOf(api.get<TodaySummary>("/dashboard/today"))

const getBranchesSummary = () => payloadOf(api.get<BranchesDaySummary>("/dashboard/branches-summary"))

/** Waits while a day is being typed. */
export const usePerformance = (from: string, to: string) =>
  useQuery({
    queryKey: DASHBOARD_QUERY_KEYS.performance(from, to),
    queryFn: () => getPerformance({ from, to }),
    enabled: Boolean(typedDay(from) && typedDay(to)),
    ...LIVE,
  })

export const useTodaySummary = () =>
  useQuery({ queryKey: DASHBOARD_QUERY_KEYS.today, queryFn: getTodaySummary, ...LIVE })

/** Only the cloud service answers it. */
export const useBranchesSummary = (enabled: boolean) =>
  useQuery({
    queryKey: DASHBOARD_QUERY_KEYS.branchesSummary,
    queryFn: getBranchesSummary,
    enabled,
    ...LIVE,
  })
