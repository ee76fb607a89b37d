/*
 * Checks how the ticket list is put together from three sources: the rows cached in this window,
 * the server's answer and the outbox status. The reader's tests write rows under the `tickets` key
 * and replace the window's bridge, so no real call goes out. The later tables run the view modes
 * and the search over three fixed rows, one of each ticket type.
 */
import { expect, test } from "vitest"
import { NOTHING_WAITS } from "../../../tests/support/drivers/screen.ts"
import { ticketRow } from "../../../tests/support/fixtures/till-rows.ts"
import { standInWindow } from "../../../tests/support/stand-ins/window-stand-in.ts"
import { queryClient } from "../../shell/http/query-client.ts"
import { applyTicketsViewMode, readTicketList, ticketFinder } from "./ticket-list.ts"

const idsOf = (rows: { id: number }[]) => rows.map(({ id }) => id)

// With two orders cached before the read and a count of 1, only the newest, -2, stays. An outbox
// that is off keeps neither, though its count says 2. The cached 6 goes in each case, as the
// server did not return it.
test.each([
  [true, 5, [-3, -2, -1, 7]],
  [true, 1, [-3, -2, 7]],
  [false, 2, [-3, 7]],
])(
  "outbox on: %s with %d orders keeps %j, with the one queued during the read",
  async (enabled, waiting, ids) => {
    const hold = (...held: number[]) =>
      queryClient.setQueryData(
        ["tickets"],
        held.map((id) => ticketRow(id)),
      )
    standInWindow({
      tickets: { get: async () => ({ success: true, tickets: [ticketRow(7)] }) },
      outbox: { getStatus: async () => ({ ...NOTHING_WAITS, enabled, pendingOrderCreateCount: waiting }) },
    })
    hold(-2, -1, 6)
    // The call runs up to its first await at once, so it has noted -2 and -1 before the next line
    // adds -3.
    const read = readTicketList("all", "mixed")
    hold(-3, -2, -1, 6)
    expect(idsOf(await read)).toEqual(ids)
  },
)

test("an order that is paid or edited while the list is read shows so, with what this window knows of it", async () => {
  const [later, first] = [{ ...NOTHING_WAITS, pendingPaymentInvoiceIds: [7] }, NOTHING_WAITS]
  // The first status knows only the edit of 8; the payment of 7 appears in the second, as if made
  // during the read.
  const statuses = [{ ...first, pendingEditInvoiceIds: [8] }, later]
  standInWindow({
    tickets: { get: async () => ({ success: true, tickets: [ticketRow(9), ticketRow(8), ticketRow(7)] }) },
    outbox: { getStatus: async () => statuses.shift()! },
  })
  queryClient.setQueryData(["tickets"], [ticketRow(8, { total: 15_000, synced: false })])
  expect(await readTicketList("all", "mixed")).toMatchObject([
    { id: 9, ticketType: "ORDER", synced: true },
    { id: 8, ticketType: "ORDER", synced: false, total: 15_000 },
    { id: 7, ticketType: "SALE", synced: false },
  ])
})

const rows = [
  ticketRow(3, { ticketType: "SALE", saleNumber: "VEN-8", isCredit: true, customerName: "Rocío" }),
  ticketRow(2, { salonName: "Terraza", tableName: "Mesa 4" }),
  ticketRow(1, { ticketType: "LOAN", notes: "Terraza 1" }),
]

test.each([
  ["mixed", [3, 2, 1]],
  ["orders_only", [2]],
  ["sales_only", [3]],
  ["credit_only", [3]],
  ["orders_first", [2, 3, 1]],
] as const)("%s shows %j", (mode, ids) => {
  expect(idsOf(applyTicketsViewMode(rows, mode))).toEqual(ids)
})

test.each([
  ["ped-2", [2]],
  ["ped-3", [3]],
  ["ven-8", [3]],
  ["ROCIO", [3]],
  ["mesa 4", [2]],
  ["terraza", [2, 1]],
  ["null", []],
])("the search for %s finds %j", (text, ids) => {
  expect(idsOf(ticketFinder(rows)(text))).toEqual(ids)
})
