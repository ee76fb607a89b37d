/*
 * Drives the alert routes through a REST server on a test database, with alerts put in by
 * raiseAlerts rather than by an evaluator. The tests follow who becomes the reader of an alert,
 * what the unread count covers, and how the clock decides which alerts a user can see. One server,
 * started as the module loads, serves all tests.
 */
import { expect, onTestFinished, test, vi } from "vitest"
import type { AppAlertList } from "../../../common/app-alerts.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addUser } from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"
import { raiseAlerts } from "../../database/shop/raise-alerts.ts"
import { inTransaction } from "../../database/transaction.ts"

useTestDatabase()
const call = await startRestServer()

test("alerts are listed newest first, and keep who read them first", async () => {
  const [ana, luis] = [await addUser(), await addUser("employee")]
  // Ids come back in the order of the input, so the second belongs to day 3. The days are shuffled
  // so that sorting by id alone would fail.
  const [, newest] = await inTransaction((tx) =>
    raiseAlerts(
      tx,
      [1, 3, 2].map((day) => ({
        type: "EXPENSE_VOIDED",
        signature: `${day}`,
        triggeredAt: new Date(2025, 0, day),
        payload: { message: `día ${day}` },
      })),
    ),
  )
  const list = async (query: string) => {
    const { alerts, unread_count }: AppAlertList = (await call(`GET /app-alerts?${query}`, { as: ana })).reply
      .payload
    return [unread_count, ...alerts.map((alert) => `${alert.payload.message} ${alert.read_by_id}`)]
  }
  // Ana's call changes no row, yet succeeds, because the alert is still found; Luis stays its
  // reader.
  for (const as of [luis, ana])
    expect((await call(`PUT /app-alerts/${newest}/read`, { as })).status).toBe(200)
  // The limit cuts the list, not the count: days 1 and 2 are both unread.
  expect(await list("unread_only=false&limit=2")).toEqual([2, `día 3 ${luis.user_id}`, "día 2 null"])
  expect(await list("unread_only=true")).toEqual([2, "día 2 null", "día 1 null"])
  expect((await call("PUT /app-alerts/read-all", { as: ana })).reply.payload).toEqual({ marked_count: 2 })
  expect(await list("limit=2")).toEqual([0, `día 3 ${luis.user_id}`, `día 2 ${ana.user_id}`])
})

test("what a clock that ran ahead has left for later can't be read before its day", async () => {
  await getDataSource().deleteFrom("app_alerts").execute()
  // With Date alone replaced, timers that the server and the database may need keep running.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2025-05-10T12:00Z") })
  onTestFinished(() => void vi.useRealTimers())
  const ids = await inTransaction((tx) =>
    raiseAlerts(
      tx,
      [9, 11].map((day) => ({
        type: "FIXED_EXPENSE_DUE",
        signature: `${day}`,
        triggeredAt: new Date(`2025-05-${day.toString().padStart(2, "0")}T00:00Z`),
        payload: { message: `día ${day}` },
      })),
    ),
  )
  const read = async () => {
    const { alerts, unread_count }: AppAlertList = (await call("GET /app-alerts", { as: OWNER })).reply
      .payload
    return [unread_count, ...alerts.map((alert) => alert.payload.message)]
  }
  expect(await read()).toEqual([1, "día 9"])
  expect((await call("PUT /app-alerts/read-all", { as: OWNER })).reply.payload).toEqual({ marked_count: 1 })
  expect((await call(`PUT /app-alerts/${ids[1]}/read`, { as: OWNER })).status).toBe(404)
  // Day 11 was triggered at exactly this instant, and the comparison includes it. It is the one
  // unread, since read-all has marked day 9.
  vi.setSystemTime("2025-05-11T00:00Z")
  expect(await read()).toEqual([1, "día 11", "día 9"])
})

test.each([
  ["1.5", "400 ID inválido"],
  ["999", "404 Alerta no encontrada"],
])("the alert %s cannot be read", async (id, refusal) => {
  expect(refusalOf(await call(`PUT /app-alerts/${id}/read`, { as: OWNER }))).toBe(refusal)
})
