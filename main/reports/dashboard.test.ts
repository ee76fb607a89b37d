/*
 * Checks the top products, the progress towards breaking even and the refusal of a bad day,
 * through a running REST server. Fixtures put the rows straight into the test database, and the
 * owner then reads the answers. Rows that must not count are mixed with those that must, so a lost
 * filter shifts a total.
 */
import { expect, test } from "vitest"
import { useTestDatabase } from "../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../tests/support/drivers/rest-server.ts"
import { addProduct, addUser } from "../../tests/support/fixtures/shop.ts"
import {
  addCredit,
  addLine,
  addNote,
  addPayment,
  addTicket,
} from "../../tests/support/fixtures/sold-tickets.ts"
import { getDataSource } from "../database/data-source.ts"
import { setIncludeOrdersInReportsEnabled } from "../database/shop/business-settings.ts"

useTestDatabase()
const call = await startRestServer()
const read = async (path: string) => (await call(`GET /dashboard/${path}`, { as: OWNER })).reply.payload

test("the top products are net of their notes, and leave out orders and voided tickets", async () => {
  const [weighed, corrected, tied] = [await addProduct(), await addProduct(), await addProduct()]
  const sale = await addTicket(0, 0)
  await addLine(sale, weighed, 2.5)
  await addLine(sale, tied, 3)
  // Ten sold, two taken back and one added leave 9. At 10 each and a cost of 6 that is 90, 54 and
  // a profit of 36, a margin of 40 percent.
  await addLine(sale, corrected, 10)
  await addNote(sale, "CREDIT", corrected, 2)
  await addNote(sale, "DEBIT", corrected, 1)
  // On no ticket line: only the debit note brings it into the list.
  const added = await addProduct()
  await addNote(sale, "DEBIT", added, 2)
  await addLine(await addTicket(0, 0, { ticket_type: "ORDER" }), tied, 50)
  const voided = await addTicket(0, 0, { is_deleted: true })
  await addLine(voided, tied, 50)
  await addNote(voided, "CREDIT", tied, 50)

  // 2.5 is shown as 3 and so ties with the 3 of `tied`; the product added first comes ahead,
  // though less of it was sold.
  expect(await read("top-products?limit=abc")).toEqual([
    {
      itemId: corrected,
      name: `Producto ${corrected}`,
      quantitySold: 9,
      totalSales: 90,
      totalCost: 54,
      totalProfit: 36,
      avgMargin: 40,
    },
    expect.objectContaining({ itemId: weighed, quantitySold: 3, totalSales: 25 }),
    expect.objectContaining({ itemId: tied, quantitySold: 3 }),
    expect.objectContaining({ itemId: added, name: `Producto ${added}`, quantitySold: 2, totalProfit: 8 }),
  ])
  expect(await read("top-products?limit=2.9")).toHaveLength(2)
})

test("the progress towards breaking even counts what was really earned on the days of Bogota", async () => {
  const progress = () => read("break-even-progress?date=2024-03-15")
  const item = await addProduct()
  // The 15th, at 23:30 in Bogota.
  const late = "2024-03-16T04:30:00Z"
  // Made in February but sold on the 15th, so its 400 counts by `sold_at`.
  const direct = await addTicket(1000, 600, { created_at: "2024-02-01T15:00:00Z", sold_at: late })
  await addNote(direct, "CREDIT", item, 10)
  // Midnight of 1 March in Bogota, five hours behind UTC. Its 100 belongs to the month but not to
  // the 15th.
  await addTicket(500, 400, { sold_at: "2024-03-01T05:00:00Z" })
  // Just outside both ends. Rounded to milliseconds, the first would slip into March with its 900.
  for (const sold_at of ["2024-03-01T04:59:59.9995Z", "2024-03-16T05:00:00Z"])
    await addTicket(900, 0, { sold_at })
  await addTicket(900, 0, { sold_at: late, is_deleted: true })
  // Its 50 counts only once orders are included, at the end of the test.
  await addTicket(70, 20, { ticket_type: "ORDER", created_at: late })
  const onCredit = await addTicket(2000, 1500, { sold_at: late })
  await addCredit(onCredit, 2000)
  await addPayment(onCredit, 400, { created_at: late })
  await addPayment(onCredit, 999, { created_at: late, is_voided: true })
  const expense = {
    amount: 60,
    description: "x",
    source_type: "bank",
    source_id: 1,
    created_at: late,
  } as const
  // Only the first of these three lowers the profit: a fixed or an archived expense does not.
  await getDataSource()
    .insertInto("expenses")
    .values(
      [{}, { is_fixed: true }, { is_archived: true }].map((state) => ({
        ...expense,
        ...state,
        created_by: "Ana",
        created_by_id: 1,
      })),
    )
    .execute()
  // With no company there is no amount to reach, and the profit is given as 0 despite the sales
  // above.
  expect(await progress()).toMatchObject({ configured: false, breakEvenPeriodDays: 30, monthRealProfit: 0 })

  // 24,000 over 30 days is 800 a day, and the day's 400 is half of that. The month adds the 100 of
  // 1 March: 500, or 0.0208 of the whole.
  const { user_id } = await addUser()
  await getDataSource()
    .insertInto("companies")
    .values({ name: "Tienda", owner_id: user_id, break_even_amount: 24_000 })
    .execute()
  // 400 of the direct sale, less 40 returned, plus a quarter of the 400 paid on credit, less 60 spent.
  expect(await progress()).toEqual({
    configured: true,
    breakEvenAmount: 24_000,
    breakEvenPeriodDays: 30,
    dailyTarget: 800,
    monthFrom: "2024-03-01",
    monthTo: "2024-03-15",
    monthRealProfit: 500,
    monthProgress: 0.0208,
    dayRealProfit: 400,
    dayProgress: 0.5,
  })
  await setIncludeOrdersInReportsEnabled(getDataSource(), true)
  expect(await progress()).toMatchObject({ monthRealProfit: 550, dayRealProfit: 450 })
})

// The first lacks its zeros; the second is well formed, but February has no such day.
test.each(["2024-1-5", "2024-02-30"])("%s is no day", async (date) => {
  expect(refusalOf(await call(`GET /dashboard/break-even-progress?date=${date}`, { as: OWNER }))).toBe(
    "400 Formato de fecha inválido (YYYY-MM-DD)",
  )
})
