import { Decimal } from "../../../common/amounts.ts"
import type { DayText } from "../../../common/business-day.ts"
import { type NormalTender, netOf } from "../../../common/sales/tender.ts"
import type { PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { generateClientOperationId } from "../saving/operation-keys.ts"

/** One part of a payment. Its `id` tells it from the others on screen and is never sent. */
export interface CheckoutTender extends NormalTender {
  id: string
  payment_method: "CASH" | "TRANSFER" | "ADVANCE"
}

/** How the cashier settles a ticket; a sale entirely on credit has no tenders. */
export interface CheckoutRequest {
  tenders: CheckoutTender[]
  isCredit: boolean
  creditAmount: number
  dueDate: DayText | null
}

export const paidInFull = (tenders: CheckoutTender[]): CheckoutRequest => ({
  tenders,
  isCredit: false,
  creditAmount: 0,
  dueDate: null,
})

/** By how much one amount exceeds another; 0 when it does not. */
export const excessOver = (amount: number, other: number) =>
  Decimal.max(0, new Decimal(amount).minus(other)).toNumber()

/** A tender towards what is still owed. Only cash has change, only a transfer a bank. */
export function buildCurrentTender(
  method: CheckoutTender["payment_method"],
  amount: number,
  owed: number,
  bank?: PosPaymentBank,
): CheckoutTender {
  const receiver = method === "TRANSFER" ? bank : undefined
  return {
    id: generateClientOperationId(),
    payment_method: method,
    amount_paid: amount,
    change_amount: method === "CASH" ? excessOver(amount, owed) : 0,
    bank_id: receiver?.id ?? null,
    bank_name: receiver?.name ?? null,
  }
}

/** A tender that leaves something owed is the first of several. */
export const routeSubmit = (tender: CheckoutTender, total: number) =>
  netOf(tender) < total ? "multi" : "direct"
