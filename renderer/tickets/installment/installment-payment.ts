import type { CreditPaymentRequest } from "../../../common/sales/settlement.ts"
import type { PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { bridge } from "../../shell/bridge.ts"
import { isDone } from "../../shell/operations/is-done.ts"
import { createOperationKeys } from "../../shell/operations/operation-keys.ts"
import type { InstallmentTarget } from "./installment-store.ts"

export interface Installment {
  method: CreditPaymentRequest["payment_method"]
  amount: number
  bank?: PosPaymentBank
}

function send(
  { invoiceId, hasCredit }: InstallmentTarget,
  { method, amount, bank }: Installment,
  key: string,
) {
  const way = { payment_method: method, bank_id: bank?.id ?? null, bank_name: bank?.name ?? null }
  return hasCredit
    ? bridge().creditPayment.process({ ...way, invoice_id: invoiceId, amount, client_operation_id: key })
    : bridge().tickets.collect(invoiceId, [{ ...way, amount_paid: amount, change_amount: 0 }], key)
}

/**
 * Makes the function that pays instalments. A payment that is sent again unchanged carries the key of its first
 * try, so that one whose reply was lost is not booked twice.
 */
export function createInstallmentPayer() {
  const { ensureOperationId, rotateOperationId } = createOperationKeys<number>()
  return async (target: InstallmentTarget, installment: Installment) => {
    const { method, amount, bank } = installment
    const key = ensureOperationId(target.invoiceId, [target.creditBalance, method, amount, bank?.id])
    const reply = await send(target, installment, key)
    if (isDone(reply)) rotateOperationId(target.invoiceId)
    return { isPaid: isDone(reply), message: reply.message }
  }
}
