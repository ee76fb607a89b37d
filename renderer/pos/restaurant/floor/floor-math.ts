/*
 * Counts tables and picks those of one salon; a null salon_id marks a table that belongs to none.
 */
import type { RestaurantTable } from "../../../../common/sales/restaurant.ts"

export const isLoose = (table: RestaurantTable) => table.salon_id === null

export function computeTableStats(tables: RestaurantTable[]) {
  const loose = tables.filter(isLoose).length
  return { total: tables.length, loose, attached: tables.length - loose }
}

export const tablesOfSalon = (tables: RestaurantTable[], salonId: number) =>
  tables.filter((table) => table.salon_id === salonId)
