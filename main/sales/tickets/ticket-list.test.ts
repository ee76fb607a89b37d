/*
 * Checks which tickets the day's list shows, in what order and with what figures, and which ticket
 * is offered for printing again. Tickets are made through the real services; then their created_at
 * is rewritten in the database, or the clock of the test process is moved, to place them on either
 * side of a day's end. Tickets of earlier tests stay in the database, so each test starts by
 * dating them far back. Tests that move the clock give it back when they finish.
 */
import { sql } from "kysely"
import { beforeEach, expect, onTestFinished, test, vi } from "vitest"
import type { TicketsListMode } from "../../../common/sales/ticket-list.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { cash, sell, useFreshSeller, viewOf } from "../../../tests/support/fixtures/sales.ts"
import { addCustomer, addProduct, addUser, cart, item } from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { runWithHttpUser } from "../../identity/acting-user.ts"
import { editTicket } from "../corrections/edits.ts"
import { voidTicket } from "../corrections/voids.ts"
import { processPayment } from "../payments/collection.ts"
import { setCustomerPointsConfig } from "./customer-points.ts"
import { createOrder } from "./orders.ts"
import { getLastTicketByUser, getTickets } from "./ticket-list.ts"

useTestDatabase()
useFreshSeller()

// What the earlier tests sold was long ago.
beforeEach(async () => {
  // Each id gets its own day, so id 3 falls on 4 January 2020, and the old tickets keep their
  // order among themselves.
  const created_at = sql<Date>`'2020-01-01'::timestamptz + id * interval '1 day'`
  await getDataSource().updateTable("sale_invoices").set({ created_at }).execute()
})

/**
 * Left out, the mode and the limit stay undefined, so the list's own defaults are tested as well.
 */
const idsOf = async (mode?: TicketsListMode, limit?: number) =>
  (await getTickets(limit, mode)).map((row) => row.id)

test("the day's list follows its mode, its limit and who asks", async () => {
  const lines = [item(await addProduct())]
  const cashier = await addUser("employee")
  // The only ticket here by the cashier; the sales below belong to the seller that the test runs
  // as.
  const { invoice_id: order } = await runWithHttpUser(cashier, () => createOrder(cart(lines)))
  const { id: paid } = await sell(lines)
  const { id: owed } = await sell(lines, { credit: 1000, customer_id: await addCustomer() })
  await voidTicket((await sell(lines)).id)

  // Newest first. The voided sale is missing although it was made last, and the seller also sees
  // the cashier's order.
  expect(await idsOf()).toEqual([owed, paid, order])
  // The order must move to the front before the limit cuts: the two newest tickets alone would be
  // the two sales.
  expect(await idsOf("orders_first", 2)).toEqual([order, owed])
  expect(await idsOf("orders_only")).toEqual([order])
  expect(await idsOf("sales_only")).toEqual([owed, paid])
  expect(await getTickets(50, "credit_only")).toMatchObject([
    { id: owed, isCredit: true, creditStatus: "PENDING" },
  ])
  // An employee gets only their own tickets.
  expect(await runWithHttpUser(cashier, idsOf)).toEqual([order])
  // The voided sale came later, but it is not offered for printing.
  expect(await getLastTicketByUser()).toEqual({ id: owed })
})

test("the day is that of the machine's clock", async () => {
  const lines = [item(await addProduct())]
  const ids: number[] = []
  // Two moments on each side of both midnights. Without a zone they are read as local time, so the
  // test holds in whatever zone the machine runs.
  for (const moment of ["09T23:59:59.999", "10T00:00", "10T23:59:59.999", "11T00:00"]) {
    const { id } = await sell(lines)
    const created_at = new Date(`2025-03-${moment}`)
    await getDataSource().updateTable("sale_invoices").set({ created_at }).where("id", "=", id).execute()
    ids.push(id)
  }
  // Without fake timers this replaces only the date, so timers that the database driver may need
  // keep running.
  vi.setSystemTime("2025-03-10T21:00")
  onTestFinished(() => void vi.useRealTimers())
  // Only the second and third moments belong to 10 March, the later one first.
  expect(await idsOf()).toEqual([ids[2], ids[1]])
})

test("an order of the evening stays in the list after midnight until it is paid", async () => {
  const lines = [item(await addProduct())]
  const { invoice_id: open } = await createOrder(cart(lines))
  const { id: paid } = await sell(lines)
  // Both tickets get the same moment, ten minutes before midnight, so only being paid can tell
  // them apart.
  const created_at = new Date("2025-03-10T23:50")
  await getDataSource()
    .updateTable("sale_invoices")
    .set({ created_at })
    .where("id", "in", [open, paid])
    .execute()
  onTestFinished(() => void vi.useRealTimers())
  vi.setSystemTime("2025-03-11T00:10")
  // Twenty minutes after both were made, the sale has left with its day and the open order
  // remains.
  expect(await idsOf()).toEqual([open])
  vi.setSystemTime("2025-03-11T12:00")
  // By noon the order is gone too: an open order outlasts midnight, but not the whole next day.
  expect(await idsOf()).toEqual([])
})

test("an order that a wrong clock has dated is in the list like any other, and no longer", async () => {
  const lines = [item(await addProduct())]
  // The date is changed once the order is saved, so the row looks as if a wrong clock had written
  // it.
  const orderAt = async (moment: string) => {
    const { invoice_id } = await createOrder(cart(lines))
    await getDataSource()
      .updateTable("sale_invoices")
      .set({ created_at: new Date(moment) })
      .where("id", "=", invoice_id)
      .execute()
    return invoice_id
  }
  onTestFinished(() => void vi.useRealTimers())
  const ordersAt = (moment: string) => {
    vi.setSystemTime(moment)
    return idsOf("orders_only")
  }
  // A correctly dated order of the evening before, whose id is not kept because it must be missing
  // from the list.
  await orderAt("2025-05-09T18:00")
  const ahead = await orderAt("2025-06-19T09:00")
  const behind = await orderAt("2024-05-10T09:30")
  const right = await orderAt("2025-05-10T11:00")
  // The reverse of the order in which they were made, not of their dates: by date, the one from
  // June would come first.
  expect(await ordersAt("2025-05-10T12:00")).toEqual([right, behind, ahead])
  // The order dated in June leaves with the others, although its date still lies ahead.
  expect(await ordersAt("2025-05-11T12:00")).toEqual([])
})

test("what a new shop saved before its clock was set stays in the list for the day", async () => {
  const lines = [item(await addProduct())]
  const { invoice_id: first } = await createOrder(cart(lines))
  const created_at = new Date("2020-01-01T09:00")
  // Without a condition this dates all tickets alike, those of earlier tests included. The limits
  // below therefore pick out only the newest.
  await getDataSource().updateTable("sale_invoices").set({ created_at }).execute()
  expect(await idsOf("orders_only", 1)).toEqual([first])
  const { invoice_id: next } = await createOrder(cart(lines))
  // The order with the right date joins the wrongly dated one instead of pushing it out.
  expect(await idsOf("orders_only", 2)).toEqual([next, first])
  onTestFinished(() => void vi.useRealTimers())
  // Counted from the real time, 36 hours reach at least noon of the next day, even if the test
  // runs just after midnight.
  vi.setSystemTime(Date.now() + 36 * 60 * 60 * 1000)
  expect(await idsOf()).toEqual([])
})

test("the ticket to print again is the last one sold, though the clock once ran ahead", async () => {
  const lines = [item(await addProduct())]
  const { id: early } = await sell(lines)
  await getDataSource()
    .updateTable("sale_invoices")
    .set({ created_at: new Date("2099-01-01") })
    .where("id", "=", early)
    .execute()
  const { id: last } = await sell(lines)
  expect(await getLastTicketByUser()).toEqual({ id: last })
})

test("the ticket to print again may be a colleague's order that was collected", async () => {
  const order = cart([item(await addProduct())])
  // The colleague makes the order first, and the seller then makes a sale of their own before
  // collecting it. Neither the author nor the highest id would lead to the order; its collection
  // does.
  const { invoice_id } = await runWithHttpUser(await addUser(), () => createOrder(order))
  await sell(order.items)
  await processPayment({ invoice_id, amount_due: order.total, payments: [cash(order.total)] })
  expect(await getLastTicketByUser()).toEqual({ id: invoice_id })
})

test("a row shows what is left after the notes", async () => {
  const [a, b, c] = [await addProduct(), await addProduct(), await addProduct()]
  // Three at 10 and two at 35 make 100, at a cost of 18 + 40 = 58.
  const { id } = await sell([item(a, 3, 10, 6), item(b, 2, 35, 20)])
  // The edit drops the first product, takes one of the second back and adds three of another at 5.
  // That leaves 35 + 15 = 50 at a cost of 20 + 6 = 26, so the profit is 24, or 48% of the total.
  await editTicket(id, cart([item(b, 1, 35, 20), item(c, 3, 5, 2)]))
  expect(await getTickets()).toMatchObject([
    { total: 50, cost: 26, profit: 24, margin: 48, customerName: "CONSUMIDOR FINAL", isCredit: false },
  ])
})

test("a ticket shows its customer as they are now, and their points while points are on", async () => {
  const customer_id = await addCustomer({ phone: "3001234567", points: 7 })
  const { invoice_id, ticket_number } = await createOrder(cart([item(await addProduct())], { customer_id }))
  // The customer has 7 points, but the view gives null while points are off. An unpaid order has
  // no sale number yet and owes its full total.
  expect(await viewOf(invoice_id)).toMatchObject({
    saleNumber: null,
    balanceDue: 1000,
    isPending: true,
    customerPhone: "3001234567",
    customerPoints: null,
    documents: [{ documentType: "ORIGINAL", documentNumber: ticket_number }],
  })
  await inTransaction((tx) => setCustomerPointsConfig(tx, { enabled: true, pesoBase: 1000, perBase: 1 }))
  // The same ticket shows the points once they are on, so they are read when it is viewed and not
  // kept with the order.
  expect(await viewOf(invoice_id)).toMatchObject({ customerPoints: 7, pointsEnabled: true })
})
