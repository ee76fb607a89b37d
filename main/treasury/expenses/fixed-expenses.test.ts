import { sql } from "kysely"
import { afterEach, describe, expect, test, vi } from "vitest"
import { dayOf } from "../../../common/business-day.ts"
import type { FixedExpensePeriodView } from "../../../common/treasury/fixed-expenses.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import {
  addCashier,
  archiveAccount,
  balanceOf,
  cashLogOf,
  cashOf,
} from "../../../tests/support/fixtures/money.ts"
import { addBank, addUser, addWallet } from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { AccessTokenClaims } from "../../identity/tokens.ts"
import { startFixedExpensesScheduler, stopFixedExpensesScheduler } from "./period-scheduler.ts"
import { syncDuePeriods } from "./period-sync.ts"

useTestDatabase()
const call = await startRestServer()

afterEach(async () => {
  vi.useRealTimers()
  await getDataSource().deleteFrom("fixed_expenses").execute()
  await getDataSource().deleteFrom("app_alerts").execute()
})

const DAY = 86_400_000
const send = (signature: `${string} /${string}`, body?: unknown, as: AccessTokenClaims = OWNER) =>
  call(signature, { as, body })
const read = async (path: `/${string}`) => (await send(`GET ${path}`)).reply.payload

/** Three periods of 100 are due. */
const rent = (values: object = {}) => ({
  name: " Arriendo ",
  amount: 100,
  period_unit: "day",
  period_quantity: 1,
  start_date: new Date(Date.now() - 3.5 * DAY).toISOString(),
  ...values,
})
const create = async (values?: object): Promise<number> =>
  (await send("POST /fixed-expenses", rent(values))).reply.payload.id
const periodsOf = (id: number): Promise<FixedExpensePeriodView[]> => read(`/fixed-expenses/${id}/periods`)
const waitingFor = async (table: string) => {
  const { rows } = await sql`
    select from pg_locks where relation = ${table}::regclass and not granted`.execute(getDataSource())
  return rows.length
}
const states = (periods: FixedExpensePeriodView[]) =>
  periods.map(({ status, balance }) => `${status} ${balance}`)

describe("a fixed expense", () => {
  test("owes its past periods at once, each with its alert; a change touches only later ones", async () => {
    const id = await create({ description: " " })
    const periods = await periodsOf(id)
    const { alerts } = await read("/app-alerts")
    expect(alerts[0]).toMatchObject({
      alert_type: "FIXED_EXPENSE_DUE",
      triggered_at: periods[2]!.due_at,
      payload: {
        message: 'Se cumplió un periodo de "Arriendo". Pago a realizar: $\u00a0100.',
        fixed_expense_id: id,
        period_number: 3,
        due_at: periods[2]!.due_at,
      },
    })
    await send(`PUT /fixed-expenses/${id}`, rent({ amount: 7, period_unit: "hour", period_quantity: 20 }))
    expect((await periodsOf(id)).slice(0, 3)).toEqual(periods)
    expect(await read("/fixed-expenses")).toMatchObject([
      { name: "Arriendo", description: null, pending_periods_count: 4, pending_periods_total: 307 },
    ])
  })

  describe("that is changed", () => {
    /** What has fallen due by each of the days since the change, beside the periods from before it. */
    async function dueAfter(change: object, [first, changed, ...days]: string[], before: object) {
      vi.useFakeTimers({ toFake: ["Date"], now: new Date(`${changed}T12:00:00Z`) })
      const start_date = `${first}T05:00:00.000Z`
      const id = await create({ start_date, ...before })
      const { length } = await periodsOf(id)
      await send(`PUT /fixed-expenses/${id}`, rent({ start_date, ...before, ...change }))
      const due: string[][] = []
      for (const day of days) {
        vi.setSystemTime(`${day}T12:00:00Z`)
        await syncDuePeriods(new Date(), { force: true })
        const later = (await periodsOf(id)).slice(length)
        due.push(later.map(({ period_number, due_at, amount }) => `${period_number} ${due_at} ${amount}`))
      }
      return due
    }

    test("from days to months falls due with the next month, and every month from then on", async () => {
      const months = ["70 2025-04-01T04:59:59.999Z 3000", "71 2025-05-01T04:59:59.999Z 3000"]
      const days = ["2025-01-10", "2025-03-20", "2025-03-31", "2025-04-02", "2025-05-01"]
      const change = { amount: 3000, period_unit: "end_of_month" }
      expect(await dueAfter(change, days, {})).toEqual([[], months.slice(0, 1), months])
    })

    test("from one week to two misses none of them", async () => {
      const days = ["2025-01-06", "2025-01-21", "2025-02-02", "2025-02-03", "2025-02-17"]
      const due = ["3 2025-02-03T05:00:00.000Z 100", "4 2025-02-17T05:00:00.000Z 100"]
      expect(await dueAfter({ period_quantity: 2 }, days, { period_unit: "week" })).toEqual([
        ...[[], due.slice(0, 1), due],
      ])
    })

    /** All that fell due by the last day, as "number day". */
    async function cutsAfter(change: object, days: string[], before: object) {
      const due = (await dueAfter(change, days, before)).at(-1)!
      return due.map((cut) => {
        const [number, dueAt] = cut.split(" ")
        return `${number} ${dayOf(new Date(dueAt!))}`
      })
    }

    test.each([
      {
        name: "months to fortnights",
        before: { period_unit: "end_of_month" },
        change: { period_unit: "semimonthly" },
        days: ["2024-11-01", "2025-01-10", "2025-01-16", "2025-02-16"],
        due: ["3 2025-01-15", "4 2025-01-31", "5 2025-02-15"],
      },
      {
        name: "one month to fortnights",
        before: { period_unit: "end_of_month" },
        change: { period_unit: "semimonthly" },
        days: ["2025-01-01", "2025-02-20", "2025-03-01", "2025-03-16"],
        due: ["2 2025-02-15", "3 2025-02-28", "4 2025-03-15"],
      },
      {
        name: "thirty days to fortnights",
        before: { period_unit: "month" },
        change: { period_unit: "semimonthly" },
        days: ["2025-01-01", "2025-02-05", "2025-02-16", "2025-03-01"],
        due: ["2 2025-02-15", "3 2025-02-28"],
      },
      {
        name: "months to weeks",
        before: { period_unit: "month" },
        change: { period_unit: "week" },
        days: ["2024-12-01", "2025-02-01", "2025-02-09", "2025-02-16"],
        due: ["3 2025-02-02", "4 2025-02-09", "5 2025-02-16"],
      },
      {
        name: "one month to weeks",
        before: { period_unit: "month" },
        change: { period_unit: "week" },
        days: ["2025-01-01", "2025-02-01", "2025-02-05", "2025-02-12"],
        due: ["2 2025-02-05", "3 2025-02-12"],
      },
      {
        name: "months to fortnights that are counted from the present one",
        before: { period_unit: "end_of_month" },
        change: { period_unit: "semimonthly", start_date: "2025-03-16T05:00:00.000Z" },
        days: ["2025-01-01", "2025-03-20", "2025-04-01", "2025-04-16"],
        due: ["3 2025-03-31", "4 2025-04-15"],
      },
      {
        name: "fortnights to months",
        before: { period_unit: "semimonthly" },
        change: { period_unit: "end_of_month" },
        days: ["2024-12-01", "2025-01-20", "2025-02-01", "2025-03-01"],
        due: ["4 2025-01-31", "5 2025-02-28"],
      },
      {
        name: "two fortnights to months",
        before: { period_unit: "semimonthly" },
        change: { period_unit: "end_of_month" },
        days: ["2025-02-01", "2025-03-10", "2025-04-01", "2025-05-01"],
        due: ["3 2025-03-31", "4 2025-04-30"],
      },
      {
        name: "one week to months",
        before: { period_unit: "week" },
        change: { period_unit: "end_of_month" },
        days: ["2025-01-01", "2025-01-10", "2025-02-01", "2025-03-01"],
        due: ["2 2025-01-31", "3 2025-02-28"],
      },
      {
        name: "two weeks to fortnights, of which they have covered one",
        before: { period_unit: "week" },
        change: { period_unit: "semimonthly" },
        days: ["2025-01-01", "2025-01-17", "2025-02-01", "2025-02-16"],
        due: ["3 2025-01-31", "4 2025-02-15"],
      },
      {
        name: "thirty days to months by the calendar",
        before: { period_unit: "month" },
        change: { period_unit: "end_of_month" },
        days: ["2025-01-01", "2025-02-10", "2025-03-01", "2025-04-01"],
        due: ["2 2025-02-28", "3 2025-03-31"],
      },
      {
        name: "months to those that are counted from the present one",
        before: { period_unit: "end_of_month" },
        change: { start_date: "2025-03-01T05:00:00.000Z" },
        days: ["2024-03-01", "2025-03-05", "2025-04-01", "2025-05-01"],
        due: ["13 2025-03-31", "14 2025-04-30"],
      },
      {
        name: "thirty days, cut at noon, to those that are counted from that day",
        before: { period_unit: "month", start_date: "2025-01-01T17:00:00.000Z" },
        change: { start_date: "2025-01-31T05:00:00.000Z" },
        days: ["2025-01-01", "2025-02-10", "2025-03-03", "2025-04-02"],
        due: ["2 2025-03-02", "3 2025-04-01"],
      },
      {
        name: "one week to thirty days",
        before: { period_unit: "week" },
        change: { period_unit: "month" },
        days: ["2025-01-01", "2025-01-10", "2025-01-31", "2025-03-02"],
        due: ["2 2025-01-31", "3 2025-03-02"],
      },
    ])("from $name goes on from the last one that was owed", async ({ before, change, days, due }) => {
      expect(await cutsAfter(change, days, before)).toEqual(due)
    })

    test("in its length and back again goes on as if nothing had been", async () => {
      vi.useFakeTimers({ toFake: ["Date"], now: new Date("2025-01-05T12:00:00Z") })
      const start_date = "2025-01-01T05:00:00.000Z"
      const id = await create({ start_date })
      for (const period_unit of ["week", "end_of_month", "day"]) {
        await send(`PUT /fixed-expenses/${id}`, rent({ start_date, period_unit }))
      }
      vi.setSystemTime("2025-01-07T12:00:00Z")
      await syncDuePeriods(new Date(), { force: true })
      expect((await periodsOf(id)).map(({ due_at }) => dayOf(new Date(due_at)))).toEqual([
        ...["2025-01-02", "2025-01-03", "2025-01-04", "2025-01-05", "2025-01-06", "2025-01-07"],
      ])
    })

    test("in its length, and in its start later on, falls due a period after that start", async () => {
      vi.useFakeTimers({ toFake: ["Date"], now: new Date("2025-04-02T12:00:00Z") })
      const start_date = "2025-01-01T05:00:00.000Z"
      const id = await create({ start_date, period_unit: "month" })
      const weeks = { start_date, period_unit: "week" }
      await send(`PUT /fixed-expenses/${id}`, rent(weeks))
      await send(`PUT /fixed-expenses/${id}`, rent({ ...weeks, start_date: "2025-04-07T05:00:00.000Z" }))
      vi.setSystemTime("2025-04-22T12:00:00Z")
      await syncDuePeriods(new Date(), { force: true })
      expect((await periodsOf(id)).map(({ due_at }) => dayOf(new Date(due_at)))).toEqual([
        ...["2025-01-31", "2025-03-02", "2025-04-01", "2025-04-14", "2025-04-21"],
      ])
    })

    test("while a run is under way gets nothing more of the old length", async () => {
      const [, id] = [await create({ name: "Luz" }), await create()]
      vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + DAY })
      const work = await getDataSource()
        .transaction()
        .execute(async (tx) => {
          // The run has read both, and waits with the first one's alert.
          await sql`lock table app_alerts in share mode`.execute(tx)
          const run = syncDuePeriods(new Date(), { force: true })
          await expect.poll(() => waitingFor("app_alerts")).toBe(1)
          const change = send(`PUT /fixed-expenses/${id}`, rent({ period_unit: "week" }))
          await expect.poll(async () => (await read(`/fixed-expenses/${id}`)).period_unit).toBe("week")
          return [run, change]
        })
      expect((await Promise.all(work))[0]).toMatchObject({ createdPeriods: 1 })
      expect(await periodsOf(id)).toHaveLength(3)
    })

    test("to an earlier start owes what came before", async () => {
      const days = ["2025-01-20", "2025-02-05", "2025-02-10"]
      const change = { start_date: "2025-01-06T05:00:00.000Z" }
      expect(await cutsAfter(change, days, { period_unit: "week" })).toEqual([
        ...["3 2025-01-27", "4 2025-02-03", "5 2025-02-10"],
      ])
    })

    test("to an earlier start and another length owes in the new one what came before", async () => {
      const days = ["2025-03-01", "2025-04-10", "2025-04-16"]
      const change = { period_unit: "semimonthly", start_date: "2025-02-01T05:00:00.000Z" }
      expect(await cutsAfter(change, days, { period_unit: "end_of_month" })).toEqual([
        ...["2 2025-03-15", "3 2025-03-31", "4 2025-04-15"],
      ])
    })

    test("to a later start owes no week twice: those before it count as its first", async () => {
      const days = ["2025-01-06", "2025-02-22", "2025-02-26", "2025-03-05"]
      const change = { start_date: "2025-01-15T05:00:00.000Z" }
      expect(await dueAfter(change, days, { period_unit: "week" })).toEqual([
        ["7 2025-02-26T05:00:00.000Z 100"],
        ["7 2025-02-26T05:00:00.000Z 100", "8 2025-03-05T05:00:00.000Z 100"],
      ])
    })

    test("to an earlier start by the calendar owes the months before it, and none again", async () => {
      const days = ["2025-03-10", "2025-04-10", "2025-05-01"]
      const change = { start_date: "2025-01-10T05:00:00.000Z" }
      expect(await cutsAfter(change, days, { period_unit: "end_of_month" })).toEqual([
        ...["2 2025-02-28", "3 2025-03-31", "4 2025-04-30"],
      ])
    })

    test("in its start, and put right again, owes nothing more than before", async () => {
      vi.useFakeTimers({ toFake: ["Date"], now: new Date("2025-02-02T12:00:00Z") })
      const days = ["2025-01-01", "2025-01-10", "2025-03-01", "2025-01-01"]
      const [first, ...later] = days.map((day) => ({ period_unit: "month", start_date: `${day}T05:00:00Z` }))
      const id = await create(first)
      for (const change of later) await send(`PUT /fixed-expenses/${id}`, rent(change))
      vi.setSystemTime("2025-03-02T12:00:00Z")
      await syncDuePeriods(new Date(), { force: true })
      expect((await periodsOf(id)).map(({ due_at }) => dayOf(new Date(due_at)))).toEqual([
        ...["2025-01-31", "2025-03-02"],
      ])
    })
  })

  test("once archived gets no periods and no changes, and can still be read", async () => {
    const id = await create()
    expect((await send(`PUT /fixed-expenses/${id}/archive`)).reply.payload).toEqual({ archived: true })
    await syncDuePeriods(new Date(Date.now() + 9 * DAY), { force: true })
    expect([await read("/fixed-expenses"), (await periodsOf(id)).length]).toEqual([[], 3])
    for (const path of [`${id}`, `${id}/archive`]) {
      expect(refusalOf(await send(`PUT /fixed-expenses/${path}`, rent()))).toBe(
        "404 Gasto fijo no encontrado.",
      )
    }
  })

  test("by the calendar needs no quantity, and a day alone begins in Bogota", async () => {
    const id = await create({
      period_unit: "semimonthly",
      period_quantity: undefined,
      start_date: "2999-01-16",
    })
    expect(await read(`/fixed-expenses/${id}`)).toMatchObject({
      period_quantity: 1,
      start_date: "2999-01-16T05:00:00.000Z",
    })
  })

  test.each([
    [{ name: " ", amount: -1 }, "El nombre es obligatorio."],
    [{ amount: "100" }, "El monto debe ser un número mayor o igual a 0."],
    [{ period_unit: "year" }, "La unidad de periodicidad no es válida."],
    [{ period_quantity: 1.5 }, "La cantidad de periodicidad debe ser un entero positivo."],
    [{ start_date: "mañana" }, "La fecha de inicio no es válida."],
    [{ start_date: "0025-01-01T00:00:00Z" }, "La fecha de inicio no es válida."],
  ])("with %j is refused", async (values, refusal) => {
    expect(refusalOf(await send("POST /fixed-expenses", rent(values)))).toBe(`400 ${refusal}`)
  })
})

describe("the periods", () => {
  test("come once however many runs meet, over several slices, and gaps are filled", async () => {
    const id = await create({ period_unit: "hour", start_date: new Date(Date.now() - 4.5 * 3_600_000) })
    await getDataSource().deleteFrom("fixed_expense_periods").where("period_number", "=", 2).execute()
    const later = new Date(Date.now() + 100 * DAY)
    const runs = await Promise.all([1, 2, 3].map(() => syncDuePeriods(later, { force: true })))
    expect(runs.map((run) => run.createdPeriods)).toEqual([2401, 0, 0])
    const links = await getDataSource()
      .selectFrom("fixed_expense_periods")
      .innerJoin("app_alerts", "app_alerts.id", "alert_id")
      .select(["period_number", "payload"])
      .where("fixed_expense_id", "=", id)
      .execute()
    expect(links.filter((link) => link.payload.period_number === link.period_number)).toHaveLength(2404)
  })

  test("that a clock left while it ran ahead are not owed before their day", async () => {
    const id = await create()
    await syncDuePeriods(new Date(Date.now() + 9 * DAY), { force: true })
    expect(await periodsOf(id)).toHaveLength(3)
    expect(await read("/fixed-expenses")).toMatchObject([{ pending_periods_count: 3 }])
  })

  test("are brought up to date by a read at most once a minute", async () => {
    await create()
    await getDataSource().deleteFrom("fixed_expense_periods").execute()
    expect(await read("/app-alerts/unread-count")).toEqual({ count: 3 })
    vi.setSystemTime(Date.now() + 60_000)
    expect(await read("/app-alerts/unread-count")).toEqual({ count: 6 })
  })

  test("are kept by one scheduler, at once and every half hour", async () => {
    const id = await create()
    vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] })
    for (const tick of [startFixedExpensesScheduler, () => vi.advanceTimersByTime(30 * 60_000)]) {
      await getDataSource().deleteFrom("fixed_expense_periods").execute()
      tick()
      await expect.poll(() => periodsOf(id)).toHaveLength(3)
    }
    const timers = vi.getTimerCount()
    startFixedExpensesScheduler()
    stopFixedExpensesScheduler()
    expect(vi.getTimerCount()).toBe(timers - 1)
  })
})

describe("paying periods", () => {
  async function owing(values?: object) {
    const id = await create(values)
    const period_ids = (await periodsOf(id)).map((period) => period.id).reverse()
    const pay = (as: AccessTokenClaims, body: object) =>
      send(
        `POST /fixed-expenses/${id}/periods/pay`,
        { source_type: "cash_register", amount: 150, period_ids, ...body },
        as,
      )
    return { id, period_ids, pay }
  }

  test("goes oldest first, and a voided payment is owed again", async () => {
    const [ana, { id, pay }] = [await addCashier(1000), await owing()]
    const { periods, paid_total } = (await pay(ana, { amount: 150.005 })).reply.payload
    expect([paid_total, states(periods)]).toEqual([150.01, ["PAID 0", "PARTIALLY_PAID 49.99", "PENDING 100"]])
    expect(await cashLogOf(ana)).toEqual([
      "EXPENSE 100 Gasto: Gasto fijo: Arriendo — periodo 1",
      "EXPENSE 50.01 Gasto: Gasto fijo: Arriendo — periodo 2",
    ])
    expect((await read("/expenses")).total).toBe(0)
    await pay(ana, { amount: 49.99 })
    expect(await read("/fixed-expenses")).toContainEqual(
      expect.objectContaining({ id, pending_periods_count: 1, pending_periods_total: 100 }),
    )
    const payers = () =>
      getDataSource()
        .selectFrom("fixed_expense_periods")
        .select(["paid_by_id", "paid_at"])
        .orderBy("id")
        .execute()
    expect((await payers()).map((row) => row.paid_by_id)).toEqual([ana.user_id, ana.user_id, null])

    for (const { payments } of periods.slice(0, 2)) await send(`POST /expenses/${payments[0].id}/void`)
    const reopened = await periodsOf(id)
    expect(states(reopened)).toEqual(["PENDING 100", "PARTIALLY_PAID 50.01", "PENDING 100"])
    expect(reopened[1]!.payments).toMatchObject([
      { is_archived: true },
      { amount: 49.99, is_archived: false },
    ])
    expect(await payers()).toEqual(Array(3).fill({ paid_by_id: null, paid_at: null }))
    expect(await cashOf(ana)).toBe(950.01)
  })

  test("twice at once pays no period twice", async () => {
    const [ana, bank, { pay }] = [await addUser(), await addBank(1000), await owing()]
    const replies = await Promise.all(
      [1, 2].map(() => pay(ana, { source_type: "bank", source_id: bank, amount: 300 })),
    )
    expect(replies.filter((one) => one.status !== 200).map(refusalOf)).toEqual([
      "400 Los cortes seleccionados no tienen saldo pendiente.",
    ])
    expect(await balanceOf("banks", bank)).toBe(700)
  })

  test("is refused whole", async () => {
    const [ana, wallet, { id, period_ids, pay }] = [
      await addCashier(149.99),
      await addWallet(999),
      await owing(),
    ]
    await archiveAccount("wallets", wallet)
    const foreign = (await owing()).period_ids
    for (const [body, refusal] of [
      [{ source_type: "x" }, "400 La fuente de pago no es válida."],
      [{ amount: 0.004 }, "400 El monto debe ser mayor a 0."],
      [{ period_ids: [] }, "400 Debes seleccionar al menos un corte."],
      [{ period_ids: foreign }, "404 Uno o más cortes no pertenecen a este gasto."],
      [{ period_ids: [...period_ids, ...period_ids] }, "404 Uno o más cortes no pertenecen a este gasto."],
      [{ amount: 300.01 }, "400 El monto excede el saldo de los cortes seleccionados."],
      [{ source_type: "wallet", source_id: wallet }, "404 La billetera está archivada."],
      [{ source_type: "bank" }, "404 Banco no encontrado."],
      [{}, "422 Saldo insuficiente en la cuenta."],
    ] as const) {
      expect(refusalOf(await pay(ana, body))).toBe(refusal)
    }
    expect([await cashOf(ana), states(await periodsOf(id))]).toEqual([149.99, Array(3).fill("PENDING 100")])
  })
})
