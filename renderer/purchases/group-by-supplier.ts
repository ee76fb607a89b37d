import { addStoredMoney } from "../../common/amounts.ts"
import type { PurchaseView } from "../../common/purchasing/purchases.ts"
import { purchaseBalance } from "./purchase-balances.ts"

export interface SupplierGroup {
  supplierId: number
  /** As its first purchase has it. */
  supplierName: string
  purchases: PurchaseView[]
  total: number
  balance: number
}

/** The suppliers in the order of their first purchase, each with its purchases in the given order. */
export const groupBySupplier = (purchases: readonly PurchaseView[]): SupplierGroup[] =>
  [...Map.groupBy(purchases, ({ supplier_id }) => supplier_id)].map(([supplierId, theirs]) => ({
    supplierId,
    supplierName: theirs[0]!.supplier_name,
    purchases: theirs,
    total: addStoredMoney(theirs.map(({ total }) => total)),
    balance: addStoredMoney(theirs.map(purchaseBalance)),
  }))
