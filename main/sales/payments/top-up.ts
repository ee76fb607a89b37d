/*
 * Takes further payments for a sale that still owes money, all inside one transaction. The
 * operation key is claimed first and the sale is locked before its balance is read, so the limit
 * on what may be collected is checked against a figure that holds until the end. The customer's
 * advance is taken next, then the payment rows and their cash or bank movements are written. Only
 * after that is the settlement worked out again, because it sums the stored payments. The outcome
 * is kept under the claimed key before the transaction ends.
 */
import { Decimal, MONEY_TOLERANCE } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import type { Done } from "../../../common/sales/replies.ts"
import type { SaleCollectOutcome, SaleCollectRequest } from "../../../common/sales/settlement.ts"
import {
  type NormalTender,
  netTotal,
  normalizeTenderList,
  validateTender,
} from "../../../common/sales/tender.ts"
import { inTransaction } from "../../database/transaction.ts"
import { attachIdempotencyResult, claimIdempotencyKey } from "../../service-access/idempotency.ts"
import { recordSaleStatus } from "../tickets/status-history.ts"
import { lockLiveTicket } from "../tickets/ticket-locks.ts"
import { saleReference } from "./sale-cash.ts"
import { computeSaleBalance, lockCreditOf, recalcSaleSettlement } from "./settlement.ts"
import { applyAllTenders, takeAdvance } from "./tenders.ts"

/** Less than the balance is welcome; more is not. */
function validateTopUpContract(tenders: NormalTender[], balance: number): void {
  if (balance <= 0) throw new BusinessError("La venta no tiene saldo pendiente")
  if (tenders.length === 0) throw new BusinessError("Debe registrarse al menos un pago")
  for (const tender of tenders) validateTender(tender)
  // The net total may pass the balance by no more than the tolerance. With 400 owed, tenders
  // netting 300 or 400 pass and 500 is refused.
  if (new Decimal(netTotal(tenders)).minus(balance).gt(MONEY_TOLERANCE)) {
    throw new BusinessError("El monto a cobrar excede el saldo pendiente de la venta")
  }
}

/** Collects what a sale still owes, as it does after one of its payments was reversed. */
export function addPaymentToSale(request: SaleCollectRequest): Promise<Done<SaleCollectOutcome>> {
  const tenders = normalizeTenderList(request.payments)
  const key = request.client_operation_id
  return inTransaction(async (tx) => {
    const claim = await claimIdempotencyKey(tx, key, "SALE_PAYMENT")
    const sale = await lockLiveTicket(tx, request.invoice_id, "SALE", {
      missing: "No se encontró la venta especificada",
      otherType: "Solo se puede re-cobrar saldo de ventas. Para pedidos, use el cobro normal.",
      voided: "No se puede re-cobrar una venta anulada",
    })
    validateTopUpContract(tenders, await computeSaleBalance(tx, sale))
    const credit = await lockCreditOf(tx, sale.id)
    await takeAdvance(tx, sale.customer_id, tenders)
    // The suffix sets these payment keys apart from others built on the same operation: key "k"
    // gives "k:topup-0", "k:topup-1". Without a key each row gets a random one.
    const paymentIds = await applyAllTenders(tx, tenders, {
      ...saleReference(sale),
      operationId: key && `${key}:topup`,
      isCredit: false,
    })
    // Must follow the payment rows, which it sums. Without a credit the status comes back null.
    const settlement = await recalcSaleSettlement(tx, sale, credit?.id)
    await recordSaleStatus(tx, { saleInvoiceId: sale.id, eventType: "COLLECTED", amount: netTotal(tenders) })

    const result = {
      paymentIds,
      saleBalance: settlement.sale_balance,
      creditStatus: settlement.credit_status,
    }
    await attachIdempotencyResult(tx, claim, { type: "sale_invoice", id: sale.id }, result)
    const message =
      settlement.sale_balance > 0
        ? "Pago registrado. La venta aún tiene saldo pendiente."
        : "Saldo cobrado. La venta queda totalmente pagada."
    return { success: true, message, payment_ids: paymentIds, ...settlement }
  })
}
