/*
 * Checks the rules behind the margin form and the ticket type chips, table by table. Margin rows
 * go through the schema and then either the payload conversion or the list of issues. Ticket rows
 * feed the next selection into the toast text.
 */
import { expect, test } from "vitest"
import type { PrintTicketType } from "../../../common/printing/ticket-print.ts"
import { posMarginsSchema, toFormValues, toPayload } from "./pos-margins.ts"
import { buildTicketPrintToastTitle, nextTicketTypes } from "./ticket-print.ts"

const AT_LEAST_ONE = { margin1: "Define al menos un margen cuando la validación está activa" }
const RISING = "Cada margen debe ser mayor que el anterior"
const RANGE = "Debe estar entre 0,01 y 99,99"

// A list as outcome is the margins expected in the payload; an object maps each refused field to
// its message.
test.each<[enabled: boolean, typed: (number | null)[], outcome: number[] | Record<string, string>]>([
  [true, [10, 20, 40], [10, 20, 40]],
  [true, [null, 15, null], [15]],
  [true, [null, null, null], AT_LEAST_ONE],
  [true, [10, 10, null], { margin2: RISING }],
  [true, [30, null, 20], { margin3: RISING }],
  [true, [0, 100, null], { margin1: RANGE, margin2: RANGE }],
  [false, [150, 10, null], []],
])("margins with the check %s: %j", (enabled, [margin1, margin2, margin3], outcome) => {
  // The assertions only satisfy the type checker. Null stays null at run time, which the rows with
  // empty fields rely on.
  const values = { enabled, margin1: margin1!, margin2: margin2!, margin3: margin3! }
  const { success, error } = posMarginsSchema.safeParse(values)
  if (success) {
    expect(toPayload(values)).toEqual({ enabled, margins: outcome })
    // A round trip through the form must be stable: [15] returns in margin1 and yields [15] again.
    expect(toPayload(toFormValues(toPayload(values)))).toEqual(toPayload(values))
  } else
    expect(Object.fromEntries(error.issues.map(({ path, message }) => [path[0], message]))).toEqual(outcome)
})

test.each<[types: PrintTicketType[], pressed: PrintTicketType, next: PrintTicketType[], told: string]>([
  [["SALE", "ORDER", "CREDIT"], "ORDER", ["ORDER"], "Pedidos"],
  [["CREDIT"], "SALE", ["SALE", "CREDIT"], "Ventas y Créditos"],
  [["SALE", "CREDIT"], "ORDER", ["SALE", "ORDER", "CREDIT"], "todos los tickets"],
  [["SALE"], "SALE", ["SALE"], "Ventas"],
])("a space on %j, %s pressed, is printed on %j", (types, pressed, next, told) => {
  expect(nextTicketTypes(types, pressed)).toEqual(next)
  expect(buildTicketPrintToastTitle({ observations_ticket_types: next })).toBe(
    `El espacio para observaciones se imprimirá en ${told}`,
  )
})
