/*
 * Works out where an order can go, from the salons and tables of the floor. `availabilityOf` boils
 * the floor down to a few counts and flags, and `resolveSendToOptions` turns these into an enabled
 * state and a reason for each destination. Once a table is picked, `buildSelection` makes the
 * order's context from it.
 */
import type { OrderContext, RestaurantTable, Salon } from "../../../../common/sales/restaurant.ts"
import { isLoose } from "../floor/floor-math.ts"

interface Availability {
  salonCount: number
  /** Some table of some salon is free. */
  salonHasFreeTable: boolean
  /**
   * Free or not: this is what counts for joining an order.
   */
  salonHasTable: boolean
  looseTotal: number
  looseFreeCount: number
}

export const REASON = {
  noSalons: "No hay salones creados",
  salonsOccupied: "No hay mesas libres en los salones",
  noTables: "No hay mesas sueltas",
  tablesOccupied: "Todas están ocupadas",
}

export type Destination = "salon" | "table"
/** With a reason, it has no free table. */
export type DestinationOptions = Record<Destination, { enabled: boolean; reason: string | null }>

export const isTableSelectable = ({ status }: RestaurantTable) => status === "free"

export const looseTables = (tables: RestaurantTable[]) => tables.filter(isLoose)

export function availabilityOf(salons: Salon[], tables: RestaurantTable[]): Availability {
  const loose = looseTables(tables)
  // If fewer tables are loose than there are in all, the rest belong to salons: 1 loose of 2 gives
  // true, while an empty floor gives 0 < 0, false.
  return {
    salonCount: salons.length,
    salonHasFreeTable: tables.some((table) => !isLoose(table) && isTableSelectable(table)),
    salonHasTable: loose.length < tables.length,
    looseTotal: loose.length,
    looseFreeCount: loose.filter(isTableSelectable).length,
  }
}

/** `canJoin`: the order may also go to an occupied table, as its next round. */
export function resolveSendToOptions(now: Availability, canJoin: boolean): DestinationOptions {
  // The missing salon or table is tested first, since "all occupied" would mislead where there is
  // none.
  const reasons = {
    salon: now.salonCount <= 0 ? REASON.noSalons : now.salonHasFreeTable ? null : REASON.salonsOccupied,
    table: now.looseTotal <= 0 ? REASON.noTables : now.looseFreeCount > 0 ? null : REASON.tablesOccupied,
  }
  // The reason stays even when joining enables the destination. With one occupied loose table,
  // `canJoin` gives enabled with "Todas están ocupadas"; with no table at all it stays disabled.
  const optionOf = (reason: string | null, hasTable: boolean) => ({
    enabled: reason === null || (canJoin && hasTable),
    reason,
  })
  return {
    salon: optionOf(reasons.salon, now.salonHasTable),
    table: optionOf(reasons.table, now.looseTotal > 0),
  }
}

/**
 * A loose table is passed with a null salon, which leaves both salon fields null.
 */
export const buildSelection = (table: RestaurantTable, salon: Salon | null): OrderContext => ({
  tableId: table.id,
  tableName: table.name,
  salonId: salon?.id ?? null,
  salonName: salon?.name ?? null,
})
