import { roundMoney } from "../../../common/amounts.ts"
import type { ConsolidatedInvoice, NoteLine } from "../../../common/sales/consolidated-invoice.ts"
import { calculateLineDifferences, noteTotal } from "../../../common/sales/line-differences.ts"
import type { OrderItem } from "../../../common/sales/orders.ts"
import { excessOver } from "../checkout/checkout-request.ts"

interface CorrectionAmounts {
  credit_amount: number
  debit_amount: number
}

/** The totals of the two notes that the service will write for this cart. */
export function computeEditCorrectionAmounts(
  consolidated: readonly NoteLine[],
  cart: readonly OrderItem[],
): CorrectionAmounts {
  const { removedOrReduced, addedOrIncreased } = calculateLineDifferences(consolidated, cart)
  return { credit_amount: noteTotal(removedOrReduced), debit_amount: noteTotal(addedOrIncreased) }
}

/** The money that changes hands. On credit the debt takes the difference; only what was paid beyond the new total goes back. */
export function resolveCorrectionMoney(
  {
    is_unpaid_credit,
    has_credit,
    paid_amount = 0,
  }: Pick<ConsolidatedInvoice, "is_unpaid_credit" | "has_credit" | "paid_amount">,
  amounts: CorrectionAmounts,
  newTotal: number,
): CorrectionAmounts {
  if (is_unpaid_credit) return { credit_amount: 0, debit_amount: 0 }
  if (!has_credit) return amounts
  const overpaid = excessOver(paid_amount, Math.max(newTotal, 0))
  return { credit_amount: roundMoney(Math.min(overpaid, amounts.credit_amount)), debit_amount: 0 }
}
