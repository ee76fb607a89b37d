import { keepPreviousData, useQuery } from "@tanstack/react-query"
import type { DateRange } from "../../../common/formats/date-ranges.ts"
import type { PayablesReport } from "../../../common/purchasing/payables.ts"
import type { BranchesDaySummary } from "../../../common/reports/branches-summary.ts"
import type { PerformanceReport } from "../../../common/reports/performance.ts"
import type { TodaySummary } from "../../../common/reports/today-summary.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { ApiError } from "../../shell/http/api-error.ts"

const DASHBOARD_QUERY_KEYS = {
  today: ["dashboard", "today"],
  performance: (from: string, to: string) => ["dashboard", "performance", from, to] as const,
  payables: (limit: number) => ["dashboard", "payables", limit] as const,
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

const getTodaySummary = () => payloadOf(api.get<TodaySummary>("/dashboard/today", { isRepeated: true }))

const getPayables = (limit: number) =>
  payloadOf(api.get<PayablesReport>("/dashboard/payables", { params: { limit } }))

const getBranchesSummary = () =>
  payloadOf(api.get<BranchesDaySummary>("/dashboard/branches-summary", { isRepeated: true }))

/** Asks nothing while a day is missing, or the first one lies last. */
export const usePerformance = (range: DateRange) =>
  useQuery({
    queryKey: DASHBOARD_QUERY_KEYS.performance(range.from, range.to),
    queryFn: () => getPerformance(range),
    enabled: range.from !== "" && range.from <= range.to,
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

/** The server does not offer this read, and never will. */
export const isMissingEndpoint = (error: unknown) => error instanceof ApiError && error.status === 404

/** Only the cloud service answers it. It tells of every change, so nothing is asked by the minute. */
export const usePayables = (limit: number) =>
  useQuery({
    queryKey: DASHBOARD_QUERY_KEYS.payables(limit),
    queryFn: () => getPayables(limit),
    retry: (failures, error) => failures < 1 && !isMissingEndpoint(error),
    placeholderData: keepPreviousData,
    meta: { inSnapshot: false },
  })
