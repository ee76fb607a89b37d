/*
 * Checks which purchases end up in the list of supplier 3, in what order, and how their totals
 * come out. Two lists go in, the supplier's own and the unpaid ones of everybody, and a single
 * merged list comes out.
 */
import { expect, test } from "vitest"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { owing, purchaseView } from "../../../../tests/support/fixtures/purchase-views.ts"
import { buildSupplierOpenPurchases } from "./open-purchases.ts"

const bought = (id: number, day: number, values: Partial<PurchaseView> = {}) =>
  purchaseView({ id, created_at: `2026-05-0${day}T12:00:00.000Z`, credit: null, ...values })

test("a supplier's open purchases are those to pay or to receive, newest first", () => {
  const received = { status: "RECEIVED" } as const
  const bySupplier = [
    bought(1, 4),
    bought(2, 3, received),
    bought(3, 2, received),
    bought(4, 1, { is_deleted: true }),
  ]
  // Purchase 3 is in both lists: the copy from here has to win, for only it carries the 0.2 still
  // owed.
  const unpaid = [
    bought(3, 2, { ...received, ...owing(0.2) }),
    bought(5, 5, owing(0.1)),
    bought(6, 6, { ...owing(900), supplier_id: 8 }),
    bought(7, 6, { ...owing(900), is_deleted: true }),
  ]
  const { items, ...totals } = buildSupplierOpenPurchases(3, bySupplier, unpaid)
  expect(items.map(({ purchase, balance, is_received }) => [purchase.id, balance, is_received])).toEqual([
    [5, 0.1, false],
    [1, 0, false],
    [3, 0.2, true],
  ])
  // Added as plain floats, 0.1 and 0.2 would give 0.30000000000000004.
  expect(totals).toEqual({ total_balance: 0.3, unpaid_count: 2, not_received_count: 2 })
})
