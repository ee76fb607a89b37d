/*
 * Decides who sees the sales agent and how many of its orders wait. The access query runs only in
 * cloud mode; its answer, joined with the user's admin level, opens the count query. Each hook
 * checks its condition again on the result, because a disabled query still hands out cached data.
 */
import { useQuery } from "@tanstack/react-query"
import { api, payloadOf } from "../http/api.ts"
import { useIsCloudMode } from "../profile/app-mode.ts"
import { usePermissions } from "../profile/permissions.ts"

export const AGENT_ORDERS_REPORT_PATH = "/dashboard/reports/agent"

export const SALES_AGENT_ACCESS_KEY = ["sales-bot", "access"] as const

/**
 * The others begin with `all`, so invalidating `all` reaches every list and the count.
 */
export const AGENT_ORDERS_KEYS = {
  all: ["agent-orders"] as const,
  list: (params: object) => ["agent-orders", "list", params] as const,
  pendingCount: ["agent-orders", "pending-count"] as const,
}

const getSalesAgentAccess = async () => {
  const access = await payloadOf(api.get<{ enabled?: unknown } | undefined>("/sales-bot/access"))
  // Only a literal `true` opens access; a missing body, 1 or "true" does not.
  return { enabled: access?.enabled === true }
}

const getAgentOrdersPendingCount = async () => {
  const waiting = await payloadOf(
    api.get<{ count?: unknown } | undefined>("/sales-agent-orders/pending-count", { isRepeated: true }),
  )
  // A missing count becomes NaN and then 0; "3" gives 3 and -2 gives 0.
  const count = Number(waiting?.count)
  return Number.isFinite(count) && count > 0 ? count : 0
}

/** The agent that sells over chat: only the cloud service offers it, and only to some. */
export const useSalesAgentAccess = () => {
  const isCloud = useIsCloudMode()
  const { data, isLoading, error, refetch } = useQuery({
    queryKey: SALES_AGENT_ACCESS_KEY,
    queryFn: getSalesAgentAccess,
    enabled: isCloud,
    staleTime: 60_000,
    retry: false,
  })
  // Outside cloud mode every field is neutral, whatever an earlier cloud answer left in the cache.
  return {
    enabled: isCloud && Boolean(data?.enabled),
    isLoading: isCloud && isLoading,
    error: isCloud ? error : null,
    readAgain: () => void refetch(),
  }
}

/** Whether the signed-in user looks after the orders that the agent brings. */
export const useAgentOrdersAccess = () => {
  const { enabled } = useSalesAgentAccess()
  return usePermissions().isAdminLevel && enabled
}

export const useAgentOrdersPendingCount = () => {
  const hasAccess = useAgentOrdersAccess()
  const { data } = useQuery({
    queryKey: AGENT_ORDERS_KEYS.pendingCount,
    queryFn: getAgentOrdersPendingCount,
    enabled: hasAccess,
    staleTime: 30_000,
    refetchInterval: 120_000,
    retry: false,
  })
  // A user who loses access sees 0 at once, not the last count.
  return hasAccess ? (data ?? 0) : 0
}
