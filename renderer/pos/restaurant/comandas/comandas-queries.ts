import { useQuery } from "@tanstack/react-query"
import type { DayText } from "../../../../common/business-day.ts"
import type { Comanda } from "../../../../common/sales/restaurant.ts"
import { api, payloadOf } from "../../../shell/http/api.ts"
import { useRealtimeInvalidation } from "../../../shell/realtime/use-realtime.ts"

const COMANDAS_QUERY_KEY = ["comandas"] as const
const READ_EVERY_MS = 30_000
const NONE: Comanda[] = []

/** The orders of a day that wait to be charged, oldest first. */
const getComandas = (date: DayText) => payloadOf(api.get<Comanda[]>("/comandas", { params: { date } }))

export function useComandas(date: DayText) {
  const {
    data: comandas = NONE,
    isLoading,
    isError,
    error,
    refetch,
  } = useQuery({
    queryKey: [...COMANDAS_QUERY_KEY, date],
    queryFn: () => getComandas(date),
    refetchInterval: READ_EVERY_MS,
    meta: { inSnapshot: false },
  })
  return { comandas, isLoading, isError, error, refetch }
}

/** New orders show at once, without waiting for the next read. */
export const useComandasRealtime = () =>
  useRealtimeInvalidation([{ event: "comandas:changed", keys: [COMANDAS_QUERY_KEY], debounceMs: 300 }])
