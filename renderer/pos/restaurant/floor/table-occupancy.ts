import type { RestaurantTable } from "../../../../common/sales/restaurant.ts"
import { queryClient } from "../../../shell/http/query-client.ts"
import { useRealtimeInvalidation } from "../../../shell/realtime/use-realtime.ts"
import { refreshFloor } from "./floor-queries.ts"

export const useTablesRealtime = () =>
  useRealtimeInvalidation([
    { event: "tables:changed", keys: [["salons"], ["restaurant-tables"]], debounceMs: 300 },
  ])

/** Shown at once: while the service is away, no read would tell that an order which waits has taken its table. */
export function markTableTaken(id: number) {
  queryClient.setQueriesData<RestaurantTable[]>({ queryKey: ["restaurant-tables"] }, (tables) =>
    tables?.map((table) => (table.id === id ? { ...table, status: "occupied" } : table)),
  )
  void refreshFloor()
}
