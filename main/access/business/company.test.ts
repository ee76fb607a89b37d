/*
 * Exercises the company through both of its entrances: REST calls and the channels that a window
 * uses. The tests build on one another, since they all work on the company made in beforeAll, and
 * the window test expects the period of 26 days saved by the first one. The last test puts the
 * machine in client mode and checks that the same channels then reach a server over HTTP.
 */
import { beforeAll, expect, onTestFinished, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { OWNER, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { startLanServer } from "../../../tests/support/stand-ins/lan-server.ts"
import { setCurrentUser } from "../../identity/acting-user.ts"
import { setAppMode, setServerUrl } from "../../service-access/machine/machine-settings.ts"
import { createFirstOwner } from "../sign-in/first-owner.ts"
import { registerCompanyController } from "./company.channels.ts"

useTestDatabase()
const call = await startRestServer()
registerCompanyController()

const NOT_FOUND = "No se encontró información de la empresa"
const EMPTY = { document_number: null, address: null, email: null, phone_number: null }
let path: `PUT /companies/${number}`

// The 404 can only be seen while the database has no company, so it is checked before the first
// owner, and the company with it, is created. The new id then goes into the path that the other
// tests use.
beforeAll(async () => {
  expect(await call("GET /companies", { as: OWNER })).toMatchObject({
    status: 404,
    reply: { error: NOT_FOUND },
  })
  const owner = {
    name: "Ana",
    lastname: "Ruiz",
    email: "ana@tienda.co",
    password: "x",
    company_name: "Tienda",
  }
  path = `PUT /companies/${(await createFirstOwner(owner)).companyId}`
})

test("a change touches only the fields that it names", async () => {
  const change = async (body: object) => (await call(path, { as: OWNER, body })).reply.payload
  // The amount is sent as text on purpose: "1500000.555" is turned into a number and rounded to
  // 1500000.56.
  await change({ address: "Calle 1", email: "a@b.co", break_even_amount: "1500000.555" })
  // An empty email clears the field to null, while the address, which is not named, must survive.
  await change({ break_even_period_days: 26, email: "" })
  const company = { ...EMPTY, name: "Tienda", address: "Calle 1" }
  const goal = { break_even_amount: 1500000.56, break_even_period_days: 26 }
  // The third change names only the name, so its reply shows what the first two left behind. The
  // spaces around the name are trimmed.
  expect(await change({ name: " La Tienda " })).toMatchObject({ ...company, ...goal, name: "La Tienda" })
  expect((await call("GET /companies", { as: OWNER })).reply.payload).toMatchObject({ name: "La Tienda" })
})

const AMOUNT = "break_even_amount debe ser un número mayor o igual a 0"
const PERIOD = "break_even_period_days debe ser un entero entre 1 y 30"

// The first row breaks two rules and expects the message for the name alone. The period rows sit
// just outside the range of 1 to 30, or inside it without being whole.
test.each([
  [{ name: "  ", break_even_amount: -1 }, "El nombre del negocio es obligatorio"],
  [{ break_even_amount: -1 }, AMOUNT],
  [{ break_even_amount: "mil" }, AMOUNT],
  [{ break_even_period_days: 0 }, PERIOD],
  [{ break_even_period_days: 31 }, PERIOD],
  [{ break_even_period_days: 7.5 }, PERIOD],
])("%o is refused", async (body, error) => {
  expect(await call(path, { as: OWNER, body })).toMatchObject({ status: 400, reply: { error } })
})

// A change to an unknown id answers 500, unlike the read of a missing company, which answers 404
// with the same text.
test("a company that does not exist cannot be changed", async () => {
  const missing = await call("PUT /companies/99", { as: OWNER, body: { name: "Otra" } })
  expect(missing).toMatchObject({ status: 500, reply: { error: NOT_FOUND } })
})

// Only the name is given, so the address saved earlier must come back null. The period is no part
// of the identity that the channel blanks, and stays at 26.
test("a window of this machine rewrites the whole identity", async () => {
  setCurrentUser({ user_id: 1, name: "Ana", lastname: "", full_name: "Ana", type: "owner", account: "user" })
  const { id } = await ask("offline:get-company")
  expect(await ask("offline:update-company", id, { name: "Ana y Cía" })).toMatchObject({
    ...EMPTY,
    name: "Ana y Cía",
    break_even_period_days: 26,
  })
})

test("a till asks its server", async () => {
  const lan = await startLanServer(() => [200, { success: true, payload: { name: "Central" } }])
  setAppMode("client")
  setServerUrl(lan.url)
  // Registered before the expectations, so the mode goes back to server even when one of them
  // fails.
  onTestFinished(() => setAppMode("server"))
  expect(await ask("offline:get-company")).toEqual({ name: "Central" })
  // Id 4 matches no company made here; it only has to turn up in the path that the server hears.
  await ask("offline:update-company", 4, { name: "Central" })
  expect(lan.heard.map(({ what }) => what)).toEqual(["GET /companies", "PUT /companies/4"])
})
