/*
 * Reverses a single payment of a sale. It locks the sale, the payment and the credit, takes the
 * money out of the register or bank that received it or gives it back to the customer's advance,
 * marks the payment void, and has the settlement worked out anew. The row stays in place with its
 * author and reason. If the cash or bank balance no longer covers the amount, the whole
 * transaction is refused, with a message that says where the money is lacking.
 */
import { randomUUID } from "node:crypto"
import { type Selectable, sql } from "kysely"
import { BusinessError } from "../../../common/business-error.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { INSUFFICIENT_FUNDS } from "../../../common/refusal-codes.ts"
import type { Done } from "../../../common/sales/replies.ts"
import type { PaymentReversalOutcome, PaymentReversalRequest } from "../../../common/sales/settlement.ts"
import type { Tx } from "../../database/data-source.ts"
import { lockRow } from "../../database/row-locks.ts"
import type { SaleInvoice, SalePaymentTable } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { PERSON_NAME } from "../../identity/person-name.ts"
import { attachIdempotencyResult, claimIdempotencyKey } from "../../service-access/idempotency.ts"
import { moveFunds } from "../../treasury/accounts/bank-movements.ts"
import { moveCash } from "../../treasury/register/cash-register.ts"
import { restoreCustomerAdvance } from "../../treasury/register/customer-advances.ts"
import { authorColumns, ledgerActor } from "../tickets/author.ts"
import { saleReference } from "./sale-cash.ts"
import { lockCreditOf, recalcSaleSettlement } from "./settlement.ts"

type Payment = Selectable<SalePaymentTable>

/** Takes one payment back: its money leaves the place that received it, and the sale owes it again. */
export const deleteSalePayment = (request: PaymentReversalRequest): Promise<Done<PaymentReversalOutcome>> =>
  inTransaction(async (tx) => {
    const key = request.client_operation_id
    const claim = await claimIdempotencyKey(tx, key, "PAYMENT_REVERSAL")
    const { sale, payment } = await lockStandingPayment(tx, request.payment_id)
    // A sale without credit gives undefined here, and the recalculation further down then gets no
    // credit id.
    const credit = await lockCreditOf(tx, sale.id)
    // Derived from the request's key where there is one, so that the reversal can be found by it.
    // The suffix keeps it apart from the key itself.
    const voidUuid = key ? `${key}:void` : randomUUID()
    // This is what the sale kept, not what was handed over: 2000 in cash with 500 change gives
    // back 1500.
    const amount = payment.amount_due

    // A payment of 0 moved no money, so none is moved back, yet it is still marked void below.
    if (amount > 0) {
      const method = payment.payment_method
      if (method === "CASH") await reverseCashToOriginalRegister(tx, sale, payment)
      else if (method === "TRANSFER" && payment.bank_id !== null) {
        await reverseTransferToOriginalBank(tx, sale, payment.bank_id, amount, voidUuid)
      } else if (method === "ADVANCE" && sale.customer_id !== null) {
        await restoreCustomerAdvance(tx, sale.customer_id, amount)
      }
    }
    // The person who reverses is recorded here, and may be someone other than the cashier whose
    // register pays.
    const author = authorColumns()
    await tx
      .updateTable("sale_payments")
      .set({
        is_voided: true,
        voided_at: sql<Date>`now()`,
        voided_by: author.created_by,
        voided_by_id: author.created_by_id,
        void_reason: request.reason ?? null,
        void_uuid: voidUuid,
      })
      .where("id", "=", payment.id)
      .execute()
    // Comes after the update, so that the payment no longer counts towards what has been paid.
    const settlement = await recalcSaleSettlement(tx, sale, credit?.id)

    const result = {
      paymentId: payment.id,
      reversedAmount: amount,
      saleBalance: settlement.sale_balance,
      creditStatus: settlement.credit_status,
    }
    await attachIdempotencyResult(tx, claim, { type: "sale_invoice", id: sale.id }, result)
    return {
      success: true,
      message: `Pago reversado. ${formatCurrency(amount)} devuelto a su origen.`,
      payment_id: payment.id,
      reversed_amount: amount,
      ...settlement,
    }
  })

/** The sale first: a void that is refunding this very payment must end before it is looked at. */
async function lockStandingPayment(tx: Tx, paymentId: number) {
  // Read without a lock, just to learn which sale to lock first. The payment is read again under
  // its own lock, so the is_voided tested below is current and two reversals at once cannot both
  // pass.
  const found = await tx
    .selectFrom("sale_payments")
    .select("invoice_id")
    .where("id", "=", paymentId)
    .executeTakeFirst()
  const sale = found && (await lockRow(tx, "sale_invoices", found.invoice_id))
  const payment = found && (await lockRow(tx, "sale_payments", paymentId))
  if (!payment) throw new BusinessError("No se encontró el pago especificado")
  if (payment.is_voided) throw new BusinessError("Este pago ya fue reversado anteriormente")
  if (!sale) throw new BusinessError("No se encontró la venta del pago")
  if (sale.is_deleted) throw new BusinessError("No se puede reversar el pago de una venta anulada")
  return { sale, payment }
}

/**
 * The code lets a caller recognise this refusal without reading the text. The optional wayOut is
 * appended as it is, so it has to begin with its own space.
 */
const missingFunds = (place: string, available: number, required: number, wayOut = "") =>
  new BusinessError(
    `Fondos insuficientes en ${place} para reversar este pago. Disponible: ${formatCurrency(available)}, requerido: ${formatCurrency(required)}.${wayOut}`,
    { code: INSUFFICIENT_FUNDS },
  )

/** Whoever took the cash has mostly handed it over since. Without a sign-in, nobody can correct the drawer either. */
async function wayToFill(tx: Tx, registerId: number): Promise<string> {
  // A user without an employee row, which the left join keeps, counts as having access. An
  // employee needs a login that is enabled and must not be archived.
  const holder = await tx
    .selectFrom("cash_register")
    .innerJoin("users", "users.id", "cash_register.user_id")
    .leftJoin("employees", "employees.user_id", "users.id")
    .select([
      PERSON_NAME.as("name"),
      sql<boolean>`employees.id is null or (login_enabled and not is_archived)`.as("hasAccess"),
    ])
    .where("cash_register.id", "=", registerId)
    .executeTakeFirst()
  // The hint is an extra, so without a holder the refusal simply goes out without it.
  if (!holder) return ""
  const first = holder.hasAccess ? "" : ", si le devuelve el acceso"
  return ` Es la caja de ${holder.name}: el propietario puede subirla antes con «Ajustar saldo»${first}.`
}

/** The cash leaves the register of the cashier who took it, whoever reverses it. */
async function reverseCashToOriginalRegister(tx: Tx, sale: SaleInvoice, payment: Payment): Promise<void> {
  const amount = payment.amount_due
  // A cash tender with change leaves up to three log rows. For 2000 received and 500 returned
  // these are 2000 in, 1500 in and 500 out, of which just the 1500 affects the balance. The two
  // filters pick that row, and with it the register that took the money.
  const entry = await tx
    .selectFrom("cash_register_log")
    .select("cash_register_id")
    .where("payment_id", "=", payment.id)
    .where("affects_balance", "=", true)
    .where("direction", "=", "IN")
    .orderBy("id")
    .executeTakeFirst()
  if (!entry) {
    throw new BusinessError("No se pudo determinar la caja de origen del pago en efectivo para reversarlo")
  }
  // Locked before the balance is read, so that no other movement can spend the cash between the
  // check and the withdrawal.
  const register = await lockRow(tx, "cash_register", entry.cash_register_id)
  if (!register) throw new BusinessError("La caja de origen del pago ya no existe")
  if (register.balance < amount) {
    throw missingFunds("la caja", register.balance, amount, await wayToFill(tx, register.id))
  }
  // The amount stays positive here, and the direction OUT makes it a withdrawal.
  await moveCash(tx, register.id, [
    {
      movementType: "PAYMENT_REVERSAL",
      direction: "OUT",
      amount,
      affectsBalance: true,
      invoiceId: sale.id,
      paymentId: payment.id,
      description: `Reverso de pago en efectivo - Venta #${saleReference(sale).saleLabel}`,
    },
  ])
}

/**
 * The counterpart for transfers, with the same order of lock, check and movement. The reference
 * code is the void_uuid of the payment, which links the bank movement to the reversed row.
 */
async function reverseTransferToOriginalBank(
  tx: Tx,
  sale: SaleInvoice,
  bankId: number,
  amount: number,
  referenceCode: string,
): Promise<void> {
  const bank = await lockRow(tx, "banks", bankId)
  if (!bank) throw new BusinessError("El banco de origen del pago ya no existe")
  if (bank.balance < amount) throw missingFunds(bank.name || "la cuenta", bank.balance, amount)
  // Unlike the cash movement this one has no direction, so the sign carries it: reversing 300 is a
  // change of -300.
  await moveFunds(
    tx,
    {
      account: { type: "bank", id: bankId },
      change: -amount,
      concept: "PAYMENT_REVERSAL",
      description: `Reverso de pago por transferencia - Venta #${saleReference(sale).saleLabel}`,
      referenceCode,
    },
    ledgerActor(),
  )
}
