import { useEffect, useEffectEvent } from "react"
import { NOTIFICATIONS_QUERY_KEYS } from "../notifications/alert-queries.ts"
import { TICKETS_KEY } from "../operations/refresh.ts"
import { useAppMode } from "../profile/app-mode.ts"
import { AGENT_ORDERS_KEYS } from "../sales-agent/agent-access.ts"
import { type RealtimeSubscription, subscribe } from "./channel.ts"

/**
 * In cloud mode, reads again what the service announces as changed. The subscriptions are taken once, but their
 * reactions are always those of the latest render.
 */
export function useRealtimeInvalidation(subscriptions: readonly RealtimeSubscription[]): void {
  const isCloud = useAppMode() === "cloud"
  const react = useEffectEvent((index: number, payload: unknown) => subscriptions[index]?.onEvent?.(payload))
  const listen = useEffectEvent(() =>
    subscribe(
      subscriptions.map((subscription, index) => ({
        ...subscription,
        onEvent: (payload) => react(index, payload),
      })),
    ),
  )
  useEffect(() => (isCloud ? listen() : undefined), [isCloud])
}

export const useDashboardRealtime = (onAgentOrder: (payload: unknown) => void) =>
  useRealtimeInvalidation([
    {
      event: "dashboard:changed",
      // The closure stands beside reads of the dashboard, which must not be newer than it.
      keys: [["dashboard"], ["daily-closure"], ["break-even-progress"], ["top-products"]],
    },
    { event: "alert:created", keys: [NOTIFICATIONS_QUERY_KEYS.all], debounceMs: 0 },
    // An administrator who is an employee hears of agent orders, but not of the alerts that they raise.
    {
      event: "agent-orders:changed",
      keys: [AGENT_ORDERS_KEYS.all, NOTIFICATIONS_QUERY_KEYS.all],
      debounceMs: 0,
      onEvent: onAgentOrder,
    },
  ])

export const useTicketsRealtime = () =>
  useRealtimeInvalidation([{ event: "tickets:changed", keys: [TICKETS_KEY], debounceMs: 300 }])
