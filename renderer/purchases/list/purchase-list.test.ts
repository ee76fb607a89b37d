import { expect, test } from "vitest"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { owing, purchaseView } from "../../../tests/support/fixtures/purchase-views.ts"
import {
  DEFAULT_FILTERS,
  type PurchaseFilters,
  type PurchaseListView,
  paidRatio,
  purchaseFinder,
  purchasesSubtitle,
  summarizePurchases,
} from "./purchase-list.ts"

const NOW = new Date("2026-03-10T15:00:00Z")
const purchase = (id: number, total: number, paid: number, values: Partial<PurchaseView> = {}) =>
  purchaseView({ id, purchase_number: `COMP-${id}`, total, iva_total: 0, ...owing(total, paid), ...values })

const purchases = [
  purchase(1, 100.1, 0, {
    supplier_name: "Lácteos La Cocha",
    invoice_number: "FE-10233",
    created_at: "2026-03-03T04:59:59.999Z",
    payment_due_at: "2026-03-10T14:59:00Z",
  }),
  purchase(2, 50.2, 50.2, {
    created_by: "Julián Peña",
    created_at: "2026-03-03T05:00:00Z",
    payment_due_at: "2026-03-01T05:00:00Z",
    status: "RECEIVED",
  }),
  // One that was never written down as a debt, with freight to pay.
  purchase(3, 30, 0, {
    credit: null,
    created_by: null,
    created_at: "2026-03-04T05:00:00Z",
    payment_due_at: "2026-03-01T05:00:00Z",
    carrier_credit: { balance: 25.5 } as PurchaseView["carrier_credit"],
  }),
]

test.each<[string, Partial<PurchaseFilters>, PurchaseListView, number[]]>([
  ["nothing", { search: "  " }, "ALL", [1, 2, 3]],
  ["a supplier in capitals", { search: " LÁCTEOS" }, "ALL", [1]],
  ["the invoice's number", { search: "fe-10233" }, "ALL", [1]],
  ["no accents", { search: "lacteos" }, "ALL", [1]],
  ["who registered it", { search: "julián" }, "ALL", [2]],
  ["the first day in Bogota", { dateFrom: "2026-03-03" }, "ALL", [2, 3]],
  ["the last day in Bogota", { dateTo: "2026-03-03" }, "ALL", [1, 2]],
  ["a term that ended, where something is owed", {}, "OVERDUE", [1]],
])("%s", (_, filters, view, ids) => {
  const found = purchaseFinder(purchases)({ ...DEFAULT_FILTERS, ...filters }, view, NOW)
  expect(found.map(({ id }) => id)).toEqual(ids)
})

test("sums purchases to the cent, and never a negative payment", () => {
  const summary = summarizePurchases(purchases, NOW)
  expect(summary).toEqual({
    total_count: 3,
    received_count: 1,
    pending_count: 2,
    total_amount: 180.3,
    iva_total: 0,
    total_balance: 100.1,
    total_paid: 80.2,
    overdue_count: 1,
    overdue_balance: 100.1,
    carrier_balance: 25.5,
  })
  expect(paidRatio(summary)).toBeCloseTo(80.2 / 180.3)
  const overcharged = summarizePurchases([purchase(4, 10, 0, owing(90, 0))], NOW)
  expect([overcharged.total_paid, paidRatio(overcharged), paidRatio(summarizePurchases([]))]).toEqual([
    0, 0, 0,
  ])
})

test.each([
  [{}, "Todas las fechas · Por pagar"],
  [{ dateFrom: "2025-03-03" }, "Desde el 3 de marzo de 2025 · Por pagar"],
  [{ dateTo: "2025-03-03" }, "Hasta el 3 de marzo de 2025 · Por pagar"],
  [{ dateFrom: "2025-03-03", dateTo: "2025-03-05" }, "3 – 5 de marzo de 2025 · Por pagar"],
])("%j reads %s", (filters, subtitle) => {
  expect(purchasesSubtitle({ ...DEFAULT_FILTERS, ...filters }, "OWED")).toBe(subtitle)
})
