import { useQuery } from "@tanstack/react-query"
import { addStoredMoney } from "../../../../common/amounts.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { purchaseBalance } from "../../purchase-balances.ts"
import { getPurchases, getPurchasesBySupplier, PURCHASES_QUERY_KEYS } from "../../purchase-service.ts"

export interface OpenPurchaseItem {
  purchase: PurchaseView
  /** What is still owed, 0 when nothing. */
  balance: number
  is_paid: boolean
  is_received: boolean
}

export interface SupplierOpenPurchases {
  /** Newest first. */
  items: OpenPurchaseItem[]
  total_balance: number
  unpaid_count: number
  not_received_count: number
}

/**
 * What one supplier is still owed or has yet to deliver. The supplier's own list tells nothing of debts, and that of
 * the unpaid purchases, of all suppliers, nothing of what is paid and still to come.
 */
export function buildSupplierOpenPurchases(
  supplierId: number,
  bySupplier: PurchaseView[],
  unpaid: PurchaseView[],
): SupplierOpenPurchases {
  const isTheirs = (purchase: PurchaseView) => purchase.supplier_id === supplierId && !purchase.is_deleted
  const owed = new Map(
    unpaid
      .filter((purchase) => isTheirs(purchase) && purchaseBalance(purchase) > 0)
      .map((purchase) => [purchase.id, purchase]),
  )
  const all = new Map([...bySupplier.filter(isTheirs).map((each) => [each.id, each] as const), ...owed])
  const items = [...all.values()]
    .map((purchase): OpenPurchaseItem => {
      const balance = Math.max(purchaseBalance(purchase), 0)
      return { purchase, balance, is_paid: balance <= 0, is_received: purchase.status === "RECEIVED" }
    })
    .filter(({ is_paid, is_received }) => !is_paid || !is_received)
    .sort((a, b) => Date.parse(b.purchase.created_at) - Date.parse(a.purchase.created_at))
  return {
    items,
    total_balance: addStoredMoney(items.map(({ balance }) => balance)),
    unpaid_count: items.filter(({ is_paid }) => !is_paid).length,
    not_received_count: items.filter(({ is_received }) => !is_received).length,
  }
}

async function readOpenPurchases(supplierId: number) {
  const [bySupplier, unpaid] = await Promise.all([getPurchasesBySupplier(supplierId), getPurchases()])
  return buildSupplierOpenPurchases(supplierId, bySupplier, unpaid)
}

/** Nothing is read without a supplier. */
export const useSupplierOpenPurchases = (supplierId: number | null) =>
  useQuery({
    queryKey: PURCHASES_QUERY_KEYS.openOf(supplierId ?? 0),
    queryFn: () => readOpenPurchases(supplierId!),
    enabled: supplierId !== null,
    meta: { inSnapshot: false },
  })
