/*
 * Reads the salons and tables of the floor through React Query, and changes them through mutations
 * that ask for a refresh of both lists once they succeed. The table reads also take in the outbox
 * status, so a table whose order still waits on this side shows as occupied. Changes give no new
 * list themselves: what the screen shows comes from the queries.
 */
import { useMutation, useQuery } from "@tanstack/react-query"
import type { SalonPayload, TablePayload, TableScope } from "../../../../common/sales/restaurant.ts"
import { refresh } from "../../../shell/operations/refresh.ts"
import { useRealtimeInvalidation } from "../../../shell/realtime/use-realtime.ts"
import { useOutboxStatus } from "../../../shell/status/outbox-status.ts"
import {
  archiveRestaurantTable,
  archiveSalon,
  attachTableToSalon,
  createRestaurantTable,
  createSalon,
  createSalonTable,
  detachTableFromSalon,
  getRestaurantTables,
  getSalons,
  updateRestaurantTable,
  updateSalon,
} from "./floor-service.ts"

export const SALON_QUERY_KEYS = {
  salons: ["salons"] as const,
  // Each scope is cached as a list of its own; the shared first part lets a key prefix reach them
  // all.
  tables: (scope: TableScope) => ["restaurant-tables", scope] as const,
}

export const useSalons = () => useQuery({ queryKey: SALON_QUERY_KEYS.salons, queryFn: getSalons })

/** An order that waits for the connection has taken its table too, though no read tells it. */
export function useTables(scope: TableScope = "all") {
  // Until the outbox status is known, no table counts as pending.
  const { pendingTableIds = [] } = useOutboxStatus() ?? {}
  return useQuery({
    queryKey: SALON_QUERY_KEYS.tables(scope),
    queryFn: () => getRestaurantTables(scope),
    // Laid over the result only, so the cached list stays as it was read: once an id leaves
    // pendingTableIds, there is nothing to undo.
    select: (tables) =>
      tables.map((table) =>
        pendingTableIds.includes(table.id) ? { ...table, status: "occupied" as const } : table,
      ),
  })
}

export const useTablesRealtime = () =>
  useRealtimeInvalidation([
    { event: "tables:changed", keys: [["salons"], ["restaurant-tables"]], debounceMs: 300 },
  ])

/** Both lists as one read. */
export function useFloor() {
  const salons = useSalons()
  const tables = useTables()
  // The data stays undefined until both lists have come, though an empty list counts as read. If
  // both fail, the error of the salons is told.
  return {
    data: salons.data && tables.data && { salons: salons.data, tables: tables.data },
    error: salons.error ?? tables.error,
    refetch: () => Promise.all([salons.refetch(), tables.refetch()]),
  }
}

/** Salons count their tables, so both lists follow every change, in every window. */
export const refreshFloor = () => refresh(["salons"], ["restaurant-tables"], ["outbox-status"])

interface Saved<Payload> {
  /** Null for a new one. */
  id: number | null
  payload: Payload
}

/** A failure goes to whoever asked, and changes no list. */
const useFloorMutation = <Change>(mutationFn: (change: Change) => Promise<unknown>) =>
  useMutation({ mutationFn, onSuccess: refreshFloor })

/**
 * Calls a hook for each action, so it must be called as a hook itself; each action has its own
 * pending state and error.
 */
export const useSalonMutations = () => ({
  save: useFloorMutation(({ id, payload }: Saved<SalonPayload>) =>
    id === null ? createSalon(payload) : updateSalon(id, payload),
  ),
  archive: useFloorMutation(archiveSalon),
  createTable: useFloorMutation(({ salonId, payload }: { salonId: number; payload: TablePayload }) =>
    createSalonTable(salonId, payload),
  ),
  attach: useFloorMutation(({ salonId, tableId }: { salonId: number; tableId: number }) =>
    attachTableToSalon(salonId, tableId),
  ),
  detach: useFloorMutation(({ salonId, tableId }: { salonId: number; tableId: number }) =>
    detachTableFromSalon(salonId, tableId),
  ),
})

export const useTableMutations = () => ({
  save: useFloorMutation(({ id, payload }: Saved<TablePayload>) =>
    id === null ? createRestaurantTable(payload) : updateRestaurantTable(id, payload),
  ),
  archive: useFloorMutation(archiveRestaurantTable),
})
