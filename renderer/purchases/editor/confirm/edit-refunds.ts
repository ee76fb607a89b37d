import { Decimal, roundMoney } from "../../../../common/amounts.ts"
import { totalsAfterEdit } from "../../../../common/purchasing/lines.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import type { PurchaseCartLine } from "../purchase-store.ts"

/** One side of an edit: what stands paid, what will be owed, and what comes back for being paid too much. */
export interface Refund {
  paid: number
  owed: number
  refund: number
}

const refundOf = (paid = 0, owed: number): Refund => ({
  paid,
  owed,
  refund: Math.max(roundMoney(new Decimal(paid).minus(owed)), 0),
})

/** What the server will give back when the purchase is saved with these lines and this freight. */
export const refundsOfEdit = (
  purchase: PurchaseView,
  lines: readonly PurchaseCartLine[],
  freight: number,
) => ({
  supplier: refundOf(purchase.credit?.paid_amount, totalsAfterEdit(purchase, lines).total),
  carrier: refundOf(purchase.carrier_credit?.paid_amount, freight),
})
