/*
 * Checks which destinations an order may be sent to, and the reason given where no table is free.
 * Each floor is tried twice: for an order that needs a free table, and for one that may join an
 * occupied table.
 */
import { expect, test } from "vitest"
import type { RestaurantTable } from "../../../../common/sales/restaurant.ts"
import { availabilityOf, REASON, resolveSendToOptions } from "./destinations.ts"

/**
 * The count stays 0 even where tables sit in salon 1: availability goes by the `salon_id` of the
 * tables, not by this number.
 */
const SALONS = [{ id: 1, name: "Terraza", table_count: 0 }]
const table = (salon_id: number | null, status: RestaurantTable["status"]): RestaurantTable => ({
  ...{ id: 1, name: "Mesa", seats: 4 },
  ...{ salon_id, status },
})

// The last two values of a row are the reasons expected for salon and loose table; null means that
// a free one exists.
test.each([
  ["no floor at all", [], [], REASON.noSalons, REASON.noTables],
  ["a salon without tables", SALONS, [], REASON.salonsOccupied, REASON.noTables],
  [
    "a full house",
    SALONS,
    [table(1, "occupied"), table(null, "occupied")],
    REASON.salonsOccupied,
    REASON.tablesOccupied,
  ],
  ["a free loose table", SALONS, [table(1, "occupied"), table(null, "free")], REASON.salonsOccupied, null],
  ["a free table in a salon", SALONS, [table(1, "free"), table(1, "occupied")], null, REASON.noTables],
])("with %s", (_, salons, tables, salonReason, tableReason) => {
  const availability = availabilityOf(salons, tables)
  expect(resolveSendToOptions(availability, false)).toEqual({
    salon: { enabled: salonReason === null, reason: salonReason },
    table: { enabled: tableReason === null, reason: tableReason },
  })
  // A next round goes to a table that is taken.
  expect(resolveSendToOptions(availability, true)).toEqual({
    salon: { enabled: tables.some(({ salon_id }) => salon_id !== null), reason: salonReason },
    table: { enabled: tables.some(({ salon_id }) => salon_id === null), reason: tableReason },
  })
})
