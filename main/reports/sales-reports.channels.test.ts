/*
 * Checks that the report channels answer with the same records as the HTTP routes, both on a
 * server and on a client, and that the dashboard's figures fit the business day. The sales are
 * made once, before all tests, which then only read them; so a changed amount in the setup moves
 * the expected numbers of several tests.
 */
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { ask } from "../../tests/support/drivers/bridge.ts"
import { startRestServer } from "../../tests/support/drivers/rest-server.ts"
import { useRoad } from "../../tests/support/drivers/roads.ts"
import { onDay } from "../../tests/support/fixtures/past-days.ts"
import { useUnitSales } from "../../tests/support/fixtures/reported-sales.ts"
import { cash, transfer } from "../../tests/support/fixtures/sales.ts"
import { addBank, addCustomer, addUser, addWallet } from "../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../database/data-source.ts"
import { type CurrentUser, setCurrentUser } from "../identity/acting-user.ts"
import { voidTicket } from "../sales/corrections/voids.ts"
import { processCreditPayment } from "../sales/payments/instalments.ts"
import { createExpense } from "../treasury/expenses/expenses.ts"
import { registerSalesReportChannels } from "./sales-reports.channels.ts"

useTestDatabase()
useFreshDataFolder()
const call = await startRestServer()
const { sellUnits } = useUnitSales()
registerSalesReportChannels()

const [EARLIER, TODAY] = ["2021-03-04", "2021-03-10"]
let ana: CurrentUser

beforeAll(async () => {
  ana = await addUser()
  setCurrentUser(ana)
  const [bank, customer_id] = [await addBank(), await addCustomer()]
  await addWallet()
  // Sells wholly on credit, then writes the due date straight into the credit's record, so that a
  // test can choose what is overdue.
  const lend = async (units: number, due_date: string) => {
    const id = await sellUnits(units, { credit: units * 1000, customer_id })
    await getDataSource().updateTable("sale_credits").set({ due_date }).where("invoice_id", "=", id).execute()
    return id
  }
  // The voided 70 units would stand out in any figure that wrongly took them in. The 5 fall due
  // the day before TODAY.
  const late = await onDay(EARLIER, async () => {
    await voidTicket(await lend(70, EARLIER))
    return lend(5, "2021-03-09")
  })
  // The cash sale takes 10,000 and gives back 4000, so 6000 stay in the register; with the
  // instalment of 1000 and less the expense of 500 it holds 6500.
  await onDay(TODAY, async () => {
    await lend(2, TODAY)
    await sellUnits(10, { payments: [cash(10_000, 4000), transfer(4000, bank)] })
    await voidTicket(await sellUnits(1))
    await processCreditPayment({ invoice_id: late, amount: 1000, payment_method: "CASH" })
    await createExpense({ amount: 500, description: "Hielo", source_type: "cash_register" })
  })
})

const read = async (path: `/${string}`) => (await call(`GET ${path}`, { as: ana })).reply.payload

describe.each(["server", "client"] as const)("on a %s", (mode) => {
  const signIn = useRoad(mode)
  beforeEach(() => signIn(ana))
  const days = { dateFrom: EARLIER, dateTo: TODAY }

  test("each channel gives its route's record", async () => {
    const query = new URLSearchParams(days)
    const report = await ask("offline:get-sales-report", {
      ...days,
      ticketTypes: ["SALE", "ORDER"],
      noteFilter: "VOIDED_ONLY",
    })
    // Two voided sales, each with the note of its void. Asking for orders too changes nothing, as
    // none was made.
    expect(report.tickets).toHaveLength(4)
    expect(report).toEqual(await read(`/pos-reports/sales?${query}&ticketTypes=SALE&noteFilter=VOIDED_ONLY`))
    expect(await ask("reports:sales", days)).toEqual({
      success: true,
      ...(await read(`/pos-reports/dashboard-sales?${query}`)),
    })
    expect(await ask("offline:get-credits-report")).toEqual({
      success: true,
      data: await read("/reports/credits"),
    })
    // Of the 5000 lent, 1000 was paid.
    expect(await ask("offline:get-credits-report", { status: "PARTIAL" })).toMatchObject({
      data: { credits: [{ balance: 4000 }] },
    })
    // The live sales are of 5, 2 and 10 units.
    expect(await ask("offline:get-top-products")).toMatchObject({
      success: true,
      data: [{ quantitySold: 17 }],
    })
  })

  test("each refuses as its route does, in its own form", async () => {
    await expect(ask("offline:get-sales-report", undefined as never)).rejects.toThrow(
      "dateFrom y dateTo son requeridos",
    )
    // Keeps the user but swaps in claims that hold the sales report's right alone, which is not
    // enough for the channels below.
    await signIn({ ...ana, ...(await addStaff(`Vendedor ${mode}`, ["canAccessSalesReport"])).claims })
    const refused = { success: false, message: "Sin permisos" }
    expect(await ask("reports:sales", days)).toEqual({ ...refused, tickets: [], summary: null })
    expect(await ask("offline:get-credits-report")).toEqual(refused)
    expect(await ask("offline:get-top-products", 3)).toEqual(refused)
    // With `undefined`, any error will do: on a client only the refusal itself is checked, not its
    // words.
    await expect(ask("offline:get-dashboard")).rejects.toThrow(mode === "server" ? "Sin permisos" : undefined)
  })
})

describe("the snapshot", () => {
  const signIn = useRoad("server")

  test("is of the business day, and nobody owes a voided sale", async () => {
    await signIn(ana)
    // Already the next day in UTC, so figures taken by UTC date would miss these sales. Only Date
    // is faked; real timers go on running for the database.
    vi.useFakeTimers({ toFake: ["Date"], now: new Date(`${TODAY}T23:45-05:00`) })
    onTestFinished(() => void vi.useRealTimers())
    const { charts, ...figures } = await ask("offline:get-dashboard")
    // Cash is 6000 + 1000, and net income 7000 + 4000 - 500. Pending are 4000 and 2000; what falls
    // due today is not overdue yet.
    expect(figures).toMatchObject({
      today: { cash_total: 7000, electronic_total: 4000, expenses: 500, net_income: 10_500, transactions: 2 },
      credits: { total_pending: 6000, count_pending: 2, total_overdue: 4000, count_overdue: 1 },
      balances: {
        banks: [{ balance: 4000 }],
        wallets: [],
        cash_registers: [{ name: "Ana Ruiz", balance: 6500 }],
      },
    })
    expect(charts.last_7_days.map(({ sales }) => sales)).toEqual([5000, 0, 0, 0, 0, 0, 12_000])
    // The profit is 40% of 12,000, with the expenses not taken off.
    expect(charts.last_7_days[6]).toEqual({ date: TODAY, sales: 12_000, profit: 4800, expenses: 500 })
  })
})
