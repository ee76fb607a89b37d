/*
 * Checks buildPurchasesReport against five purchases of four suppliers, with the clock pinned to
 * one zone. The table test covers which purchases a filter lets through and in what order; the
 * last test covers the sums. Both go through the report helper, so a case names just the filters
 * it changes.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { owing, purchaseView } from "../../../tests/support/fixtures/purchase-views.ts"
import { buildPurchasesReport, defaultFilters, type PurchasesReportFilters } from "./purchases-report.ts"

// Day bounds are read on the machine's clock, so the zone is fixed: in Bogotá a day starts at
// 05:00Z.
beforeEach(() => void vi.stubEnv("TZ", "America/Bogota"))
afterEach(() => vi.unstubAllEnvs())

/**
 * The values are spread last, so a case can replace even the credit built here, as purchase 4 does
 * with null.
 */
const purchase = (
  id: number,
  supplier: [id: number, name: string],
  total: number,
  balance: number,
  values: Partial<PurchaseView> = {},
) =>
  purchaseView({
    id,
    supplier_id: supplier[0],
    supplier_name: supplier[1],
    total,
    credit: { ...owing(total).credit!, balance },
    ...values,
  })

/**
 * Purchases 1 and 2 sit on the first and last millisecond of March 5 in Bogotá, and 3 on the first
 * of March 6. Suppliers 2 and 4 share a name but must stay two groups.
 */
const purchases = [
  purchase(1, [1, "Ñame"], 10, 0.01, { created_at: "2026-03-05T05:00:00Z" }),
  purchase(2, [2, "Nuez"], 20, 0.02, { created_at: "2026-03-06T04:59:59.999Z" }),
  purchase(3, [3, "ácido"], 30, 30, {
    created_at: "2026-03-06T05:00:00Z",
    invoice_date: "2026-03-01T12:00Z",
  }),
  purchase(4, [1, "Otro nombre"], 40, 0, { credit: null, created_at: "" }),
  purchase(5, [4, "Nuez"], 50, 5, {
    created_at: "2026-03-04T05:00:00Z",
    carrier_credit: { balance: 0.3 } as PurchaseView["carrier_credit"],
  }),
]

const report = (filters: Partial<PurchasesReportFilters>) =>
  buildPurchasesReport(purchases, { ...defaultFilters(), ...filters }, null)

// Ids come out by supplier name first, then by the sort within each supplier: ácido (3), Nuez (2),
// Nuez (5), Ñame (1, 4). A balance of 0.01 counts as paid and 0.02 as pending.
test.each<[Partial<PurchasesReportFilters>, number[]]>([
  [{}, [3, 2, 5, 1, 4]],
  [{ status: "pending" }, [3, 2, 5]],
  [{ status: "paid" }, [1, 4]],
  // Whose date can't be read is never left out.
  [{ dateFrom: "2026-03-05", dateTo: "2026-03-05" }, [2, 1, 4]],
  [{ dateFrom: "2026-03-02", dateField: "invoice_date" }, [2, 5, 1, 4]],
  [{ dateFrom: "2026-03-06", dateTo: "2026-03-05" }, [4]],
  [{ sort: "total_desc" }, [3, 2, 5, 4, 1]],
  [{ sort: "balance_desc" }, [3, 2, 5, 1, 4]],
])("%j reports the purchases %j, by supplier", (filters, ids) => {
  expect(report(filters).groups.flatMap((group) => group.purchases.map(({ id }) => id))).toEqual(ids)
})

test("adds up what was bought and is owed, freight apart", () => {
  const { groups, summary } = report({})
  expect(summary).toEqual({
    purchasesCount: 5,
    suppliersCount: 4,
    grandTotal: 150,
    grandBalance: 35.03,
    carrierBalance: 0.3,
  })
  // Supplier 1 keeps the name of its first purchase, not "Otro nombre", and adds 10 + 40. Ñ sorts
  // after N, so it comes last.
  expect(groups.at(-1)).toMatchObject({ supplierId: 1, supplierName: "Ñame", total: 50, balance: 0.01 })
})
