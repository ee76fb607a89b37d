/*
 * Drives the settings endpoints through a REST server on a test database. One table runs the same
 * two tests for every setting, and they share state: the first leaves the changed value stored and
 * the second starts from it. A second table sends bodies that break one rule each, and the last
 * test goes past HTTP to the setter and getter to check how they behave when a transaction is
 * undone.
 */
import { beforeAll, describe, expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../database/data-source.ts"
import { applySeeds } from "../../database/essential-seeds.ts"
import { isStrictInventoryEnabled, setStrictInventoryEnabled } from "../../database/shop/business-settings.ts"
import { inTransaction } from "../../database/transaction.ts"
import type { AccessTokenClaims } from "../../identity/tokens.ts"

useTestDatabase()
const call = await startRestServer()

/**
 * Assigned in beforeAll, so it may be read inside tests but not while the tables below are being
 * built.
 */
let manager: AccessTokenClaims
beforeAll(async () => {
  await applySeeds()
  manager = (await addStaff("Luz", ["canAccessSettings"])).claims
})

const OFF = { enabled: false }
const ON = { enabled: true }
const OWNERS_ONLY = {
  status: 403,
  reply: { error: "Solo un administrador puede modificar esta configuración" },
}

// Each setting with what a new shop has, a change, and whether the change is the owner's alone.
describe.each([
  ["pos-margins", { ...OFF, margins: [] }, { ...ON, margins: [10, 20.5, 40] }, false],
  ["strict-inventory", OFF, ON, true],
  ["include-orders-in-reports", OFF, ON, true],
  ["show-all-base-products-in-purchases", OFF, ON, false],
  ["customer-points", { ...OFF, pesoBase: 1000, perBase: 1 }, { ...ON, pesoBase: 2500.5, perBase: 3 }, true],
])("%s", (name, initial, changed, ownersOnly) => {
  // Reads go out as the manager even for settings that only the owner may change, which also
  // checks that reading needs no owner.
  const read = async () => (await call(`GET /app-settings/${name}`, { as: manager })).reply.payload

  // The initial value must be read before anything is written, so this test has to run before the
  // next one.
  test("is kept as it was saved", async () => {
    expect(await read()).toEqual(initial)
    const { status, reply } = await call(`PUT /app-settings/${name}`, { as: OWNER, body: changed })
    expect([status, reply.payload]).toEqual([200, changed])
    expect(await read()).toEqual(changed)
  })

  // The manager tries to put the initial value back. For an owner's setting the reply is 403 and
  // the changed value from the test above must still be there; for the others the initial value is
  // stored again.
  test(`is ${ownersOnly ? "the owner's alone" : "open to who manages the settings"}`, async () => {
    const reply = await call(`PUT /app-settings/${name}`, { as: manager, body: initial })
    expect(reply).toMatchObject(ownersOnly ? OWNERS_ONLY : { status: 200 })
    expect(await read()).toEqual(ownersOnly ? changed : initial)
  })
})

test.each([
  ["strict-inventory", {}, "enabled debe ser un valor booleano"],
  ["strict-inventory", { enabled: "true" }, "enabled debe ser un valor booleano"],
  ["pos-margins", ON, "margins debe ser una lista de porcentajes"],
  ["pos-margins", { ...ON, margins: [] }, "Define al menos un margen cuando la validación está activa"],
  ["pos-margins", { ...ON, margins: [10, 10] }, "Cada margen debe ser mayor que el anterior"],
  ["pos-margins", { ...ON, margins: [100] }, "Cada margen debe ser un porcentaje entre 0.01 y 99.99"],
  ["pos-margins", { ...ON, margins: [1, 2, 3, 4] }, "Se admiten hasta 3 márgenes"],
  [
    "customer-points",
    { ...ON, pesoBase: 0, perBase: 1 },
    "Los pesos por punto deben ser un número mayor que 0",
  ],
  [
    "customer-points",
    { ...ON, pesoBase: 1, perBase: 1.5 },
    "Los puntos otorgados deben ser un número entero de al menos 1",
  ],
])("%s refuses %o", async (name, body, error) => {
  // The owner sends these bodies because some of the settings refuse a manager with 403, which
  // would hide the 400 under test.
  expect(await call(`PUT /app-settings/${name}`, { as: OWNER, body })).toMatchObject({
    status: 400,
    reply: { error },
  })
})

test("a switch reads back inside its own transaction, and goes with it", async () => {
  // Fixes a known starting value that lies outside the transaction, so the last expectation
  // doesn't depend on what earlier tests left.
  await setStrictInventoryEnabled(getDataSource(), false)
  // Kept as a promise and not awaited here, so that the rejection can be checked below. The read
  // on tx must see the uncommitted true, and the throw then makes the transaction roll back.
  const change = inTransaction(async (tx) => {
    await setStrictInventoryEnabled(tx, true)
    expect(await isStrictInventoryEnabled(tx)).toBe(true)
    throw new Error("undone")
  })
  await expect(change).rejects.toThrow("undone")
  expect(await isStrictInventoryEnabled(getDataSource())).toBe(false)
})
