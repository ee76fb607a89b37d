import { addMoney, addStoredMoney } from "../../common/amounts.ts"
import type { PurchaseView } from "../../common/purchasing/purchases.ts"

// The cloud service may send amounts as texts.
const amountOf = (amount: unknown) => Number(amount) || 0

/** What the supplier is still owed; nothing for a purchase that was never written down as a debt. */
export const purchaseBalance = ({ credit }: Pick<PurchaseView, "credit">) => amountOf(credit?.balance)

/** The same where that purchase counts as owed in full. */
export const tableBalanceOf = ({ credit, total }: Pick<PurchaseView, "credit" | "total">) =>
  amountOf(credit ? credit.balance : total)

/** What came back when the purchase was corrected: the payments keep their amounts, and the debt knows what stands. */
export function returnedOf(payments: readonly { amount: number }[], debt: { paid_amount: number } | null) {
  const made = addStoredMoney(payments.map(({ amount }) => amount))
  return Math.max(0, addMoney(made, -(debt?.paid_amount ?? made)))
}

/** What the carrier is still owed. */
export const freightBalance = ({ carrier_credit }: Pick<PurchaseView, "carrier_credit">) =>
  amountOf(carrier_credit?.balance)
