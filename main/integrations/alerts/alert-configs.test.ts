/*
 * Checks the inactive-customer alert from its settings to the messages it raises, first through
 * the REST routes and then through the scheduler. Sales are made in the ordinary way and moved
 * back in time in the database. The scheduler tests fake the date and fire its timers by hand, so
 * days pass without waiting. The tests share one database, which is why sales, alerts and settings
 * are reset before each of them.
 */
import { sql } from "kysely"
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { sell, useFreshSeller } from "../../../tests/support/fixtures/sales.ts"
import { addCustomer, addProduct, item } from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"
import { holdEverything } from "../../database/restore-flag.ts"
import { findAlertConfig, saveAlertConfig } from "./alert-configs.ts"
import {
  computeNextDelayMs,
  initAlertScheduler,
  rescheduleAlertConfig,
  stopAlertScheduler,
} from "./alert-scheduler.ts"
import { listAlerts, markAllAlertsRead } from "./app-alerts.ts"

useTestDatabase()
useFreshSeller()
const call = await startRestServer()
const db = getDataSource

const TYPE = "INACTIVE_CUSTOMER"
const PARAMS = { inactivity_days: 30, min_purchases: 3, recurrence_window_days: 60 }
const CONFIG = { is_enabled: true, check_time: "07:00", params: PARAMS }
const HOUR = 3_600_000

// Earlier sales are marked deleted so that their customers no longer count. The settings are
// removed and inserted anew, because saving over the row would keep its `last_run_at`.
beforeEach(async () => {
  await db().updateTable("sale_invoices").set({ is_deleted: true }).execute()
  await db().deleteFrom("app_alerts").execute()
  await db().deleteFrom("alert_configs").execute()
  await saveAlertConfig(TYPE, CONFIG)
})

/** A customer with a sale on each of so many days ago; the last ticket gets the given values. */
async function addBuyer(name: string, daysAgo = [89, 60, 31], last = {}): Promise<number> {
  const [customer_id, product] = [await addCustomer({ name }), await addProduct()]
  for (const days of daysAgo) {
    const { id } = await sell([item(product)], { customer_id })
    // The database's own clock dates the sales, so they stay 31 days old whatever date a scheduler
    // test sets.
    const created_at = sql<Date>`now() - make_interval(days => ${days})`
    // Three purchases are the minimum, so a last ticket that does not count leaves two and the
    // customer drops out.
    const values = { created_at, ...(days === daysAgo.at(-1) && last) }
    await db().updateTable("sale_invoices").set(values).where("id", "=", id).execute()
  }
  return customer_id
}

const runNow = (body = {}) => call(`POST /alert-configs/${TYPE}/run-now`, { as: OWNER, body })
const messages = async () => (await listAlerts(false)).alerts.map(({ payload }) => payload.message)

test("regulars who stopped buying raise one alert, and another only when it was read or they are others", async () => {
  // None of these four may count. The first bought again 10 days ago, within the 30 days of
  // inactivity; the second has a sale 91 days old, just outside 30 + 60 = 90 days, while the 89 of
  // the default still counts.
  await addBuyer("Volvió", [80, 60, 40, 10])
  await addBuyer("Hace mucho", [91, 60, 40])
  await addBuyer("Solo pidió", undefined, { ticket_type: "ORDER" })
  await addBuyer("Anuló", undefined, { is_deleted: true })
  expect((await runNow()).reply.payload).toEqual({ alert_created: false, alert_id: null, customer_count: 0 })

  const marta = await addBuyer(" Marta ")
  // Four runs at once must end in a single alert: one creates it and the others return its id.
  const overlapping = await Promise.all([1, 2, 3, 4].map(async () => (await runNow()).reply.payload))
  const { alerts } = await listAlerts(false)
  expect(alerts).toMatchObject([
    { payload: { customer_ids: [marta], customer_names: ["Marta"], inactivity_days: 30 } },
  ])
  expect(overlapping.map(({ alert_id }) => alert_id)).toEqual(Array(4).fill(alerts[0]!.id))
  expect(overlapping.filter(({ alert_created }) => alert_created)).toHaveLength(1)
  expect((await findAlertConfig(TYPE))!.last_run_at).not.toBeNull()

  // Each change gives a reason for a new alert: the old one was read, then a second customer
  // joins, then a third.
  for (const change of [markAllAlertsRead, () => addBuyer("  "), () => addBuyer("Luis")]) {
    await change()
    await runNow()
  }
  // The latest comes first, so the list reads from the bottom up. Two customers are named, three
  // are only counted.
  expect(await messages()).toEqual([
    "3 clientes no han comprado hace 30 días",
    "Marta y Cliente sin nombre no han comprado hace 30 días",
    "Marta no ha comprado hace 30 días",
    "Marta no ha comprado hace 30 días",
  ])
})

test("a trial run needs no enabled check and is not recorded; what was read can be sent back", async () => {
  await addBuyer("Marta", [8])
  const stored = (await call(`GET /alert-configs/${TYPE}`, { as: OWNER })).reply.payload
  // `stored` has the time with seconds and columns that the schema does not know; both must be
  // accepted.
  await call(`PUT /alert-configs/${TYPE}`, { as: OWNER, body: { ...stored, is_enabled: false } })
  // A single sale 8 days ago is enough for these parameters, though not for the stored ones. The
  // huge window must not make the date arithmetic fail.
  await runNow({ params: { inactivity_days: 7, min_purchases: 1, recurrence_window_days: 1e12 } })
  expect(await messages()).toEqual(["Marta no ha comprado hace 7 días"])
  expect(await findAlertConfig(TYPE)).toMatchObject({
    is_enabled: false,
    check_time: "07:00:00",
    last_run_at: null,
  })
})

const withParams = (params: object) => ({ ...CONFIG, params: { ...PARAMS, ...params } })

// Parameters refused on saving give 400, but the same kind of error in a run gives 500, since
// `runNow` turns it into a failed operation. Where two values are wrong, `min_purchases` is
// reported first. A window of 30 is refused because it only equals `inactivity_days`.
test.each([
  ["PUT", TYPE, { ...CONFIG, check_time: "24:00" }, "400 Body inválido"],
  ["PUT", TYPE, { ...CONFIG, params: [] }, "400 Body inválido"],
  ["PUT", TYPE, withParams({ min_purchases: "3", inactivity_days: 0 }), "400 min_purchases requerido"],
  ["PUT", TYPE, withParams({ inactivity_days: 1.5 }), "400 inactivity_days debe ser entero >= 1"],
  [
    "PUT",
    TYPE,
    withParams({ recurrence_window_days: 30 }),
    "400 recurrence_window_days debe ser entero > inactivity_days",
  ],
  [
    "POST",
    `${TYPE}/run-now`,
    withParams({ min_purchases: undefined }),
    "500 min_purchases debe ser entero >= 1",
  ],
  ["POST", "constructor/run-now", {}, '400 Tipo "constructor" no soportado'],
  ["GET", "OTHER", undefined, "404 Configuración de alerta no encontrada"],
])("%s %s with %j is refused", async (method, path, body, refusal) => {
  expect(refusalOf(await call(`${method} /alert-configs/${path}`, { as: OWNER, body }))).toBe(refusal)
})

test.each([
  ["2025-03-10T11:00:00Z", "07:00", 1],
  ["2025-03-10T12:00:00Z", "07:00:00", 24],
  ["2025-03-11T02:00:00Z", "23:30:00", 2.5],
])("at %s the shop's clock shows %s in %d hours", (now, checkTime, hours) => {
  // The shop is five hours behind UTC: 11:00Z is 06:00 there, an hour before the check. At exactly
  // 07:00 the wait is a whole day, not zero. 02:00Z is still 21:00 of the day before, 2.5 hours
  // before 23:30.
  expect(computeNextDelayMs(checkTime, Date.parse(now))).toBe(hours * HOUR)
})

describe("the scheduler", () => {
  /** Its pending timers; the database's driver keeps its own. */
  const pending = new Map<object, () => Promise<void>>()
  // Moves the clock and runs the oldest pending look by hand. The timer is taken out first, so
  // that `pending` afterwards holds only what the look has set anew.
  const lookAt = (time: string) => {
    vi.setSystemTime(time)
    const [timer, look] = [...pending][0]!
    pending.delete(timer)
    return look()
  }

  beforeEach(() => {
    // Kept before the stubs take their place, which would otherwise call themselves.
    const { setTimeout, clearTimeout } = globalThis
    // Only the date is faked: the database's driver needs timers that really run.
    vi.useFakeTimers({ toFake: ["Date"], now: new Date("2025-03-10T10:00:00Z") })
    vi.stubGlobal("setTimeout", (run: () => Promise<void>, delay: number) => {
      const timer = setTimeout(run, delay)
      // The scheduler's looks are told from other timers by their delay of one minute.
      if (delay === 60_000) pending.set(timer, run)
      return timer.unref()
    })
    vi.stubGlobal("clearTimeout", (timer: NodeJS.Timeout) => {
      pending.delete(timer)
      clearTimeout(timer)
    })
  })
  afterEach(() => {
    // Comes before the stubs are removed, since the stubbed `clearTimeout` is what empties
    // `pending` for the next test.
    stopAlertScheduler()
    vi.unstubAllGlobals()
    vi.useRealTimers()
  })

  test("checks once a day, also after a failed check, a restore and a night's sleep", async () => {
    await addBuyer("Marta")
    await saveAlertConfig("WITHOUT_EVALUATOR", CONFIG)
    // Empty parameters make the first check fail, at 07:00:30 by the shop's clock.
    await saveAlertConfig(TYPE, { ...CONFIG, params: {} })
    await initAlertScheduler()
    await lookAt("2025-03-10T12:00:30Z")
    await saveAlertConfig(TYPE, CONFIG)
    // The parameters are valid again, but the failed check is not repeated on the same day.
    await lookAt("2025-03-10T23:00:00Z")
    // The next day's check is due at 08:00 but held back by the restore; it must keep its timer
    // and run at the following look.
    await holdEverything(() => lookAt("2025-03-11T13:00:00Z"))
    expect([pending.size, await messages()]).toEqual([1, []])
    await lookAt("2025-03-11T13:01:00Z")
    await markAllAlertsRead()
    // At 06:59 the third day's check is not due yet. The alert was marked read, so a run too early
    // would show as a second message.
    await lookAt("2025-03-12T11:59:00Z")
    expect([pending.size, await messages()]).toEqual([1, ["Marta no ha comprado hace 30 días"]])
  })

  test("started after the hour, makes up for today's check once, whatever the clock said before", async () => {
    await addBuyer("Marta")
    // 13:00Z is 08:00 in the shop, an hour late. The first start makes up for the check; the other
    // two must find it done. Reading the alert each time lets a repeated run show.
    for (const hour of [13, 14, 15]) {
      vi.setSystemTime(`2025-03-10T${hour}:00:00Z`)
      await initAlertScheduler()
      await lookAt(`2025-03-10T${hour}:01:00Z`)
      await markAllAlertsRead()
    }
    expect(await messages()).toHaveLength(1)

    // The timer is set while the clock is a year ahead. Back on the right day the check has
    // already run, and at 07:01 on the next it must run again.
    vi.setSystemTime("2026-03-10T13:00:00Z")
    await rescheduleAlertConfig(TYPE)
    await lookAt("2025-03-10T16:00:00Z")
    await lookAt("2025-03-11T12:01:00Z")
    expect(await messages()).toHaveLength(2)
  })

  test("runs today though a clock that ran ahead has noted its run for a later day", async () => {
    await addBuyer("Marta")
    vi.setSystemTime("2025-04-19T13:00:00Z")
    await initAlertScheduler()
    await lookAt("2025-04-19T13:01:00Z")

    vi.setSystemTime("2025-03-10T13:00:00Z")
    await initAlertScheduler()
    await lookAt("2025-03-10T13:01:00Z")
    expect(await messages()).toEqual(["Marta no ha comprado hace 30 días"])
  })

  test("keeps one timer while a check is enabled, and none after its stop", async () => {
    await initAlertScheduler()
    await call(`PUT /alert-configs/${TYPE}`, { as: OWNER, body: { ...CONFIG, is_enabled: false } })
    expect(pending.size).toBe(0)
    // Overlapping changes must not leave a timer each.
    await Promise.all([1, 2, 3].map(() => call(`PUT /alert-configs/${TYPE}`, { as: OWNER, body: CONFIG })))
    expect(pending.size).toBe(1)

    // The stop comes while the settings are still being read; the end of that reading must not set
    // a timer after all.
    const reading = rescheduleAlertConfig(TYPE)
    stopAlertScheduler()
    await reading
    expect(pending.size).toBe(0)
  })
})
