/*
 * Takes an instalment on a sale's credit: the sale and its credit are locked, the amount is
 * checked against the balance, the payment and its money are written, and then the credit and the
 * history follow. All of it shares one transaction, so a refusal at any step, such as an unknown
 * bank, leaves nothing behind. The stored result hangs on the idempotency claim taken at the
 * start.
 */
import { randomUUID } from "node:crypto"
import { roundMoney, sum } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import type { Done } from "../../../common/sales/replies.ts"
import type { CreditPaymentOutcome, CreditPaymentRequest } from "../../../common/sales/settlement.ts"
import { normalizeTenderList, validateTender } from "../../../common/sales/tender.ts"
import type { Tx } from "../../database/data-source.ts"
import { lockRow } from "../../database/row-locks.ts"
import type { SaleInvoice } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { attachIdempotencyResult, claimIdempotencyKey } from "../../service-access/idempotency.ts"
import { registerBankMovement } from "../../treasury/accounts/bank-movements.ts"
import { ledgerActor } from "../tickets/author.ts"
import { NO_OPEN_CREDIT } from "../tickets/sale-requests.ts"
import { recordSaleStatus } from "../tickets/status-history.ts"
import { registerCashPayment, saleReference } from "./sale-cash.ts"
import { lockCreditOf, writeCredit } from "./settlement.ts"
import { insertPayments } from "./tenders.ts"

/** Takes one instalment on the open credit of a sale. Neither its stock nor its points change. */
export const processCreditPayment = (request: CreditPaymentRequest): Promise<Done<CreditPaymentOutcome>> =>
  inTransaction(async (tx) => {
    const claim = await claimIdempotencyKey(tx, request.client_operation_id, "CREDIT_PAYMENT")
    const sale = await lockRow(tx, "sale_invoices", request.invoice_id)
    // The sale is locked before its credit, the same order as in a reversal, so the two cannot
    // block each other. A voided sale is treated as one without credit and gets the same refusal.
    const credit = sale && !sale.is_deleted ? await lockCreditOf(tx, sale.id) : undefined
    if (!sale || !credit || credit.status === "PAID") throw new BusinessError(NO_OPEN_CREDIT)

    // The rounded amount is what gets tested and booked: 0.004 becomes 0 and is refused. Written
    // as a negation, the test also refuses NaN.
    const amount = roundMoney(request.amount)
    if (!(amount > 0)) throw new BusinessError("El monto del abono debe ser mayor a 0.")
    // Compares the amount as sent, not the rounded one. With a balance of 600, a request for
    // 600.001 is refused although it would round to 600.
    if (request.amount > credit.balance) {
      throw new BusinessError(
        `El monto del abono ($${request.amount}) excede el saldo pendiente ($${credit.balance}).`,
      )
    }
    const paymentId = await receiveInstalment(tx, sale, { ...request, amount })
    // Adds through sum, as plain floating point could leave a trace of debt: 0.7 and 0.1 must make
    // exactly 0.8 for the credit to close.
    const paid = sum([credit.paid_amount, amount])
    const { balance, status } = await writeCredit(tx, credit.id, credit.total_amount, paid)
    await recordSaleStatus(tx, { saleInvoiceId: sale.id, eventType: "INSTALLMENT", amount })
    // The last instalment leaves two events, first the money and then the settled credit.
    if (status === "PAID") await recordSaleStatus(tx, { saleInvoiceId: sale.id, eventType: "PAID" })

    const result = { paymentId, creditStatus: status, creditBalance: balance }
    await attachIdempotencyResult(tx, claim, { type: "sale_invoice", id: sale.id }, result)
    return {
      success: true,
      message: `${status === "PAID" ? "Crédito pagado completamente" : "Abono registrado"}. Saldo pendiente: $${balance}`,
      payment_id: paymentId,
      credit_status: status,
      credit_balance: balance,
    }
  })

/** Writes the payment and puts its money into the acting user's register or the bank. */
async function receiveInstalment(tx: Tx, sale: SaleInvoice, request: CreditPaymentRequest): Promise<number> {
  // The caller has already rounded this amount. Passing it as amount_paid too means that nothing
  // is given back as change.
  const { amount } = request
  const tender = normalizeTenderList([{ ...request, amount_paid: amount }])[0]!
  validateTender(tender)
  // One uuid goes to both the payment row and the bank movement, which is how the two can be
  // matched later.
  const uuid = randomUUID()
  const { id } = (await insertPayments(tx, sale.id, [{ ...tender, uuid }]))[0]!
  if (tender.payment_method === "CASH") await registerCashPayment(tx, saleReference(sale), id, amount, true)
  else {
    // Every tender that is not CASH ends up here, so bank_id must be set by this point.
    await registerBankMovement(tx, {
      bankId: tender.bank_id!,
      amount,
      concept: "SALE_PAYMENT",
      description: `Abono a crédito por transferencia - Venta ${sale.sale_number ?? `#${sale.id}`}`,
      referenceCode: uuid,
      actor: ledgerActor(),
    })
  }
  return id
}
