import { useQuery } from "@tanstack/react-query"
import type { BreakEvenProgress } from "../../../common/reports/break-even-progress.ts"
import { api, payloadOf } from "../http/api.ts"

/** Whoever changes sales, payments or expenses invalidates this. */
export const BREAK_EVEN_PROGRESS_KEY = ["break-even-progress"] as const

const getBreakEvenProgress = () =>
  payloadOf(api.get<BreakEvenProgress>("/dashboard/break-even-progress", { isRepeated: true }))

export const useBreakEvenProgress = () =>
  useQuery({
    queryKey: [...BREAK_EVEN_PROGRESS_KEY, "today"],
    queryFn: getBreakEvenProgress,
    staleTime: 30_000,
    refetchInterval: 60_000,
    // The next morning, yesterday's figures would pass for today's.
    meta: { inSnapshot: false },
  })
