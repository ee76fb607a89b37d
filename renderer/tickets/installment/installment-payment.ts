/*
 * Sends one payment for a ticket through the bridge, either as an instalment on its credit or as a
 * collection on the sale. sendOnceByBridge supplies the operation key, which goes with whichever
 * call is made.
 */
import type { CreditPaymentRequest } from "../../../common/sales/settlement.ts"
import type { PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { bridge } from "../../shell/bridge.ts"
import { sendOnceByBridge } from "../../shell/operations/send-once.ts"
import type { InstallmentTarget } from "./installment-store.ts"

export interface Installment {
  /**
   * ADVANCE is no method of a credit payment request, which is why payInstallment sends it to
   * collect even when there is a credit.
   */
  method: CreditPaymentRequest["payment_method"] | "ADVANCE"
  amount: number
  bank?: PosPaymentBank
}

/** Takes an instalment, whose refusal is thrown. */
export const payInstallment = (
  { invoiceId, hasCredit, paid }: Pick<InstallmentTarget, "invoiceId" | "hasCredit" | "paid">,
  { method, amount, bank }: Installment,
) => {
  // Without a bank, as with cash, both fields are sent as null.
  const receiver = { bank_id: bank?.id ?? null, bank_name: bank?.name ?? null }
  const way = { ...receiver, payment_method: method }
  return sendOnceByBridge<{ success: boolean; message: string; credit_balance?: number | null }>(
    { name: `installment ${invoiceId}`, paidBefore: paid, content: { ...way, amount } },
    (key) =>
      // An instalment is new money. What was paid in advance settles the sale, and its credit with it.
      hasCredit && method !== "ADVANCE"
        ? bridge().creditPayment.process({
            ...receiver,
            payment_method: method,
            invoice_id: invoiceId,
            amount,
            client_operation_id: key,
          })
        : bridge().tickets.collect(invoiceId, [{ ...way, amount_paid: amount, change_amount: 0 }], key),
  )
}
