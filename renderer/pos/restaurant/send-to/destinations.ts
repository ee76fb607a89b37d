import type { OrderContext, RestaurantTable, Salon } from "../../../../common/sales/restaurant.ts"
import { isLoose } from "../floor/floor-math.ts"

interface Availability {
  salonCount: number
  /** Some table of some salon is free. */
  salonHasFreeTable: boolean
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
/** A destination without a reason against it can be chosen. */
export type DestinationOptions = Record<Destination, { enabled: boolean; reason: string | null }>

export const isTableSelectable = ({ status }: RestaurantTable) => status === "free"

export const looseTables = (tables: RestaurantTable[]) => tables.filter(isLoose)

export function availabilityOf(salons: Salon[], tables: RestaurantTable[]): Availability {
  const loose = looseTables(tables)
  return {
    salonCount: salons.length,
    salonHasFreeTable: tables.some((table) => !isLoose(table) && isTableSelectable(table)),
    looseTotal: loose.length,
    looseFreeCount: loose.filter(isTableSelectable).length,
  }
}

export function resolveSendToOptions(now: Availability): DestinationOptions {
  const optionOf = (count: number, hasFree: boolean, none: string, occupied: string) => {
    const reason = count <= 0 ? none : hasFree ? null : occupied
    return { enabled: reason === null, reason }
  }
  return {
    salon: optionOf(now.salonCount, now.salonHasFreeTable, REASON.noSalons, REASON.salonsOccupied),
    table: optionOf(now.looseTotal, now.looseFreeCount > 0, REASON.noTables, REASON.tablesOccupied),
  }
}

export const buildSelection = (table: RestaurantTable, salon: Salon | null): OrderContext => ({
  tableId: table.id,
  tableName: table.name,
  salonId: salon?.id ?? null,
  salonName: salon?.name ?? null,
})
