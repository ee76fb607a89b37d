/*
 * Runs the sales report, the dashboard's list and the months over HTTP against a test database,
 * with sales made on chosen past days. The fixtures sell units at 1000 with a cost of 600, so
 * every expected figure can be worked out from the unit counts. What is pinned down is which rows
 * a window holds, which of them count in the summary, and who may see them.
 */
import { beforeAll, describe, expect, test } from "vitest"
import type { SalesReport } from "../../../common/reports/sales-report.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addCashier } from "../../../tests/support/fixtures/money.ts"
import { freshDay, onDay } from "../../../tests/support/fixtures/past-days.ts"
import { countOrdersInReports, useUnitSales } from "../../../tests/support/fixtures/reported-sales.ts"
import { advance, cash, sell, transfer, useFreshSeller } from "../../../tests/support/fixtures/sales.ts"
import {
  addBank,
  addCustomer,
  addProduct,
  addUser,
  cart,
  item,
} from "../../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { runWithHttpUser, setCurrentUser } from "../../identity/acting-user.ts"
import { voidTicket } from "../../sales/corrections/voids.ts"
import { processPayment } from "../../sales/payments/collection.ts"
import { deleteSalePayment } from "../../sales/payments/payment-reversal.ts"
import { createOrder } from "../../sales/tickets/orders.ts"

useTestDatabase()
const call = await startRestServer()
useFreshSeller()
const { sellUnits, orderUnits, editToUnits } = useUnitSales()

/**
 * `more` is added to the query as it stands, so it must be encoded already; without `to` the
 * window is a single day.
 */
const reportOf = async (
  from: string,
  to = from,
  more = "",
  { path = "sales", as = OWNER } = {},
): Promise<SalesReport> =>
  (await call(`GET /pos-reports/${path}?dateFrom=${from}&dateTo=${to}&${more}`, { as })).reply.payload
const rowsOf = ({ tickets }: SalesReport) =>
  tickets.map((row) => `${row.ticketType} ${row.consolidatedTotal}`)

// The edit from 100 to 70 units makes a note of 30,000 in April for a sale of March. March lists
// it under its sale, and April lists it alone without counting it. So the revenues of the two
// months, 70,000 and 0, add up to the 70,000 of both together.
test("a note counts once, with its sale, whenever it was made", async () => {
  const id = await onDay("2021-03-31", () => sellUnits(100))
  await onDay("2021-04-02", () => editToUnits(id, 70))
  const windows = [
    ["2021-03-01", "2021-03-31"],
    ["2021-04-01", "2021-04-30"],
    ["2021-03-01", "2021-04-30"],
  ] as const
  const [march, april, both] = await Promise.all(windows.map(([from, to]) => reportOf(from, to)))
  expect([march!, april!, both!].map((report) => [rowsOf(report), report.summary.total_revenue])).toEqual([
    [["SALE 100000", "NOTE -30000"], 70_000],
    [["NOTE -30000"], 0],
    [["SALE 100000", "NOTE -30000"], 70_000],
  ])
  // Revenue is 100,000 - 30,000 and cost 60,000 - 18,000; the profit of 28,000 is 40% of the
  // 70,000.
  expect(march!.summary).toEqual({
    ...{ total_sales_count: 1, total_notes_count: 1, total_orders_count: 0, total_voided_count: 0 },
    ...{ total_partial_void_count: 1, total_debit_note_count: 0, include_orders_in_reports: false },
    ...{ total_revenue: 70_000, total_cost: 42_000, total_profit: 28_000, average_margin: 40 },
  })
  const [ticket, note] = march!.tickets
  // Half past eleven at night on 31 March in the business's time, five hours behind UTC. The sale
  // belongs to March although its UTC date is in April, so a window cut by UTC days would fail
  // here.
  const soldAt = "2021-04-01T04:30:00.000Z"
  expect(ticket).toMatchObject({
    id,
    soldAt,
    createdAt: soldAt,
    cost: 60_000,
    notesCount: 1,
    noteTypes: "PARTIAL_VOID",
    customerName: "CONSUMIDOR FINAL",
  })
  // A note keeps its total and cost positive and only its profit is signed: -(30,000 - 18,000).
  // The margin stays at 40.
  expect(note).toMatchObject({
    ...{
      originalTotal: 30_000,
      cost: 18_000,
      profit: -12_000,
      margin: 40,
      createdAt: "2021-04-03T04:30:00.000Z",
    },
    ...{
      parentInvoiceId: id,
      parentSaleNumber: ticket!.saleNumber,
      parentSoldAt: soldAt,
      createdBy: "Ana Ruiz",
    },
  })

  // The dashboard ignores `search`, so a name that nobody has still finds the sale. Its ticket row
  // is already net of all notes, and a note gets its own row only in the window in which it was
  // made. That is why the rows of both months do not add up to the revenue.
  const brief = await Promise.all(
    windows.map(([from, to]) => reportOf(from, to, "search=nadie", { path: "dashboard-sales" })),
  )
  expect(brief.map((report) => [rowsOf(report), report.summary.total_revenue])).toEqual([
    [["SALE 70000"], 70_000],
    [["NOTE -30000"], 0],
    [["SALE 70000", "NOTE -30000"], 70_000],
  ])
  expect(brief[0]!.tickets[0]).toMatchObject({ originalTotal: 100_000, cost: 42_000, profit: 28_000 })
  expect(brief[0]!.tickets[0]).not.toHaveProperty("paymentType")
})

// The void falls on another day, yet the sale is listed without `showDeleted`, because the note of
// its cut lies within the window. The void gives back only what the cut had left, 70,000.
test("a sale that was cut and voided later is listed with its notes, and adds nothing", async () => {
  const [day, next] = [freshDay(), freshDay()]
  const id = await onDay(day, () => sellUnits(100))
  await onDay(day, () => editToUnits(id, 70))
  await onDay(next, () => voidTicket(id))
  const report = await reportOf(day)
  expect(rowsOf(report)).toEqual(["SALE 100000", "NOTE -30000", "NOTE -70000"])
  // The cut is not counted as a partial void either: apart from the count of voided tickets, the
  // summary looks at live ones alone.
  expect(report.summary).toMatchObject({
    total_revenue: 0,
    total_cost: 0,
    total_voided_count: 1,
    total_sales_count: 0,
    total_partial_void_count: 0,
  })
})

// The second amount of `cash` is the change: 5000 - 4000 pays the one unit. An advance is no way
// of paying that the row names, so it gives UNDEFINED, and a credit gives CREDIT whatever else was
// paid.
test("each ticket says how it was paid and what it still owes", async () => {
  const [day, bank, customer_id] = [freshDay(), await addBank(), await addCustomer({ advance_balance: 5000 })]
  await onDay(day, async () => {
    await sellUnits(1, { payments: [cash(5000, 4000)] })
    await sellUnits(2, { payments: [transfer(2000, bank)] })
    await sellUnits(3, { payments: [cash(1000), transfer(2000, bank)] })
    await sellUnits(4, { payments: [advance(4000)], customer_id })
    await sellUnits(5, { credit: 3000, customer_id })
    await orderUnits(6)
    const { paymentIds } = await sell([item(await addProduct(), 7)])
    // Takes the only payment back, so the whole 7000 is owed again and the sale is pending.
    await deleteSalePayment({ payment_id: paymentIds[0]!, reason: "Billete falso" })
  })
  const { tickets } = await reportOf(day)
  // The report lists the newest ticket first; reversed, the rows follow the order of the sales
  // above. The order owes 6000 but is not pending, since only a live sale can be.
  expect(
    tickets.toReversed().map((row) => [row.paymentType, row.balanceDue, row.isPending, row.creditBalance]),
  ).toEqual([
    ["CASH", 0, false, 0],
    ["TRANSFER", 0, false, 0],
    ["MIXED", 0, false, 0],
    ["UNDEFINED", 0, false, 0],
    ["CREDIT", 3000, true, 3000],
    ["UNDEFINED", 6000, false, 0],
    ["UNDEFINED", 7000, true, 0],
  ])
})

describe("the filters", () => {
  const [before, day, after] = [freshDay(), freshDay(), freshDay()]
  let category: number

  // Each sale has its own number of units, so a row can be told by its thousands. Cutting the 20
  // to 11 leaves a note of -9 whose sale is of an earlier day. Raising 4 to 6 gives the one debit
  // note, 2. The 5 are voided on the same day, the 8 only later.
  beforeAll(async () => {
    setCurrentUser(await addCashier(0))
    category = (await call("POST /categories", { as: OWNER, body: { name: "Granos" } })).reply.payload.id
    const old = await onDay(before, () => sellUnits(20))
    const voidedLater = await onDay(day, async () => {
      await editToUnits(old, 11)
      await sell([item(await addProduct({ category_id: category }), 1)])
      await editToUnits(await sellUnits(3), 2)
      await editToUnits(await sellUnits(4), 6)
      await voidTicket(await sellUnits(5))
      await createOrder(cart([item(await addProduct(), 7)], { customer_name: "Mónica GIL" }))
      return sellUnits(8)
    })
    await onDay(after, () => voidTicket(voidedLater))
  })

  // Notes follow their sale, and those whose sale is not listed come last, oldest first. The 8
  // appear only with `showDeleted` or a filter that their void meets, as no note of theirs is of
  // this day. Unknown filters, a repeated search and ids that are none change nothing. With NOTE
  // alone no sale matches, so all notes of the day stand by themselves. A category leaves such
  // notes out, and a huge id does not make the query fail.
  test.each([
    ["", [7, 5, -5, 4, 2, 3, -1, 1, -9]],
    ["showDeleted=true", [8, -8, 7, 5, -5, 4, 2, 3, -1, 1, -9]],
    ["noteFilter=constructor&search=a&search=b&categoryIds=x,0,-1", [7, 5, -5, 4, 2, 3, -1, 1, -9]],
    ["ticketTypes=NOTE", [-9, -1, 2, -5]],
    ["ticketTypes=ORDER&ticketTypes=NOTE", [7, -9, -1, 2, -5]],
    ["ticketTypes=ORDER,SALE&search=%20a_gil%20", [7]],
    ["ticketTypes=ORDER,SALE&search=monica", [7]],
    ["ticketTypes=ORDER,SALE&search=M%C3%93N", [7]],
    ["ticketTypes=SALE&noteFilter=ACTIVE_ONLY", [1]],
    ["ticketTypes=SALE&noteFilter=VOIDED_ONLY", [8, -8, 5, -5]],
    ["ticketTypes=SALE&noteFilter=FULL_VOID", [8, -8, 5, -5]],
    ["ticketTypes=SALE&noteFilter=PARTIAL_VOID", [3, -1]],
    ["ticketTypes=SALE&noteFilter=WITH_ADJUSTMENTS", [8, -8, 5, -5, 4, 2, 3, -1]],
    ["noteFilter=DEBIT_NOTES", [4, 2, -9, -1, -5]],
    ["categoryIds=99999999999,CATEGORY", [1]],
  ])("?%s", async (query, thousands) => {
    // The category's id is known only after the setup, while the table is built before it, hence
    // the placeholder.
    const { tickets, summary } = await reportOf(day, day, query.replace("CATEGORY", `${category}`))
    expect(tickets.map((row) => row.consolidatedTotal / 1000)).toEqual(thousands)
    expect(summary.total_notes_count).toBe(tickets.filter((row) => row.rowType === "NOTE").length)
  })

  // The live sales end at 1, 2 and 6 units, which gives 9000; the order of 7 brings it to 16,000
  // once orders count. Orders are counted in `total_orders_count` under either setting.
  test("orders enter the revenue where the business says so, but never the dashboard's", async () => {
    const counts = { total_sales_count: 3, total_orders_count: 1, total_debit_note_count: 1 }
    expect((await reportOf(day)).summary).toMatchObject({ ...counts, total_revenue: 9000 })
    await countOrdersInReports()
    expect((await reportOf(day)).summary).toMatchObject({
      ...counts,
      total_revenue: 16_000,
      include_orders_in_reports: true,
    })
    expect((await reportOf(day, day, "", { path: "dashboard-sales" })).summary.total_revenue).toBe(9000)
  })

  // They are not refused. With no revenue to divide by, the margin is 0.
  test("days in the wrong order hold nothing", async () => {
    expect(await reportOf(after, before)).toMatchObject({
      tickets: [],
      summary: { total_revenue: 0, average_margin: 0 },
    })
  })
})

// The order is made in May and paid in June, which turns it into a sale: by `created_at` it
// belongs to May, by `sold_at` to June. All days are the last of a month, late enough to be the
// next month in UTC.
test("a seller sees the own sales with everybody's notes, and a month's statement holds what its chip counts", async () => {
  const { claims } = await addStaff("Vendedora", ["canAccessSalesReport"])
  const herself = { ...(await addUser()), user_id: claims.user_id }
  const order = await onDay("2021-05-31", async () => {
    await sellUnits(9)
    // She sells, but another user makes the cut, so the sale is hers and the note is not.
    await editToUnits(await runWithHttpUser(herself, () => sellUnits(10)), 7)
    return runWithHttpUser(herself, () => orderUnits(2))
  })
  await onDay("2021-06-30", () =>
    processPayment({ invoice_id: order, amount_due: 2000, payments: [cash(2000)] }),
  )
  await onDay("2021-07-31", () => runWithHttpUser(herself, () => orderUnits(1)))

  const hers = (from: string, to: string, more = "") => reportOf(from, to, more, { as: claims })
  expect(rowsOf(await hers("2021-05-01", "2021-05-31"))).toEqual(["SALE 2000", "SALE 10000", "NOTE -3000"])
  expect((await hers("2021-05-01", "2021-05-31", "dateField=sold_at")).summary.total_revenue).toBe(7000)
  expect(rowsOf(await hers("2021-06-01", "2021-06-30", "dateField=sold_at"))).toEqual(["SALE 2000"])
  // Without its sale beside it, a note is shown only to the one who made it.
  expect(rowsOf(await hers("2021-05-31", "2021-05-31", "ticketTypes=NOTE"))).toEqual([])

  const months = async () =>
    (await call("GET /pos-reports/sales/months", { as: claims })).reply.payload.months
  const sold = [
    { month: "2021-05", salesCount: 1 },
    { month: "2021-06", salesCount: 1 },
  ]
  expect(await months()).toEqual(sold)
  await countOrdersInReports()
  // July holds nothing but an unpaid order, so it becomes a month only when orders count.
  expect(await months()).toEqual([...sold, { month: "2021-07", salesCount: 1 }])
  // The right to the sales report does not open the dashboard's list.
  expect(refusalOf(await call("GET /pos-reports/dashboard-sales", { as: claims }))).toBe("403 Sin permisos")
})

// 30 February has the right form but is no day, and is refused like a word.
test.each([
  ["sales?dateFrom=2025-03-01", "400 dateFrom y dateTo son requeridos"],
  ["sales?dateFrom=2025-02-30&dateTo=2025-03-01", "400 Formato de fecha inválido (YYYY-MM-DD)"],
  ["dashboard-sales?dateFrom=2025-03-01&dateTo=hoy", "400 Formato de fecha inválido (YYYY-MM-DD)"],
])("%s is refused", async (path, refusal) => {
  expect(refusalOf(await call(`GET /pos-reports/${path}`, { as: OWNER }))).toBe(refusal)
})
