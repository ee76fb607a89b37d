import { useQuery } from "@tanstack/react-query"
import { businessToday, type DayText, daysBefore } from "../../../../common/business-day.ts"
import type { Comanda } from "../../../../common/sales/restaurant.ts"
import { OPEN_ORDERS_STAY_MS } from "../../../../common/sales/ticket-list.ts"
// Remembers that this window was open, if it has to close with all others.
import "../../../shell/child-window/kept-board.ts"
import { api, payloadOf } from "../../../shell/http/api.ts"
import { useRealtimeInvalidation } from "../../../shell/realtime/use-realtime.ts"
import { toCook } from "../served.ts"
import { addPaid, type KitchenOrder } from "./paid-comandas.ts"

const COMANDAS_QUERY_KEY = ["comandas"] as const
const READ_EVERY_MS = 30_000
const NONE: KitchenOrder[] = []

/** The orders of a day that wait to be charged, oldest first. */
async function getComandas(date: DayText): Promise<Comanda[]> {
  const orders = await payloadOf(api.get<Comanda[]>("/comandas", { params: { date }, isRepeated: true }))
  return orders.flatMap((order) => toCook(order) ?? [])
}

/** Today's orders, and those of the tables that have sat there since last night. */
async function getWaiting(today: DayText): Promise<Comanda[]> {
  const lastNight = Date.now() - OPEN_ORDERS_STAY_MS
  if (businessToday(new Date(lastNight)) === today) return getComandas(today)
  const [old, current] = await Promise.all([getComandas(daysBefore(today, 1)), getComandas(today)])
  // Both days may have an order that moved between the two reads.
  const isCurrent = new Set(current.map(({ id }) => id))
  const isWaiting = ({ id, createdAt }: Comanda) => !isCurrent.has(id) && Date.parse(createdAt) >= lastNight
  return [...old.filter(isWaiting), ...current]
}

/** Once the business is known (`isReady`), whose board remembers its orders. */
export function useComandas(date: DayText, isReady: boolean) {
  const {
    data: comandas = NONE,
    isLoading,
    isError,
    error,
    refetch,
  } = useQuery({
    queryKey: [...COMANDAS_QUERY_KEY, date],
    queryFn: async (): Promise<KitchenOrder[]> =>
      date === businessToday() ? addPaid(await getWaiting(date)) : getComandas(date),
    enabled: isReady,
    refetchInterval: READ_EVERY_MS,
    meta: { inSnapshot: false },
  })
  return { comandas, isLoading, isError, error, refetch }
}

/** New orders show at once, without waiting for the next read. */
export const useComandasRealtime = () =>
  useRealtimeInvalidation([{ event: "comandas:changed", keys: [COMANDAS_QUERY_KEY], debounceMs: 300 }])
