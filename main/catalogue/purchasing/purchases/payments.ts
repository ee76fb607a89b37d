/*
 * Pays off what purchases owe their suppliers, one payment or a batch at a time. Both entry points
 * read the whole body first, then in one money transaction claim the idempotency key, lock the
 * purchases with their credits, check the amounts against the balances and hand over to
 * applyPayments. That step debits the named accounts, writes the payments with their log rows, and
 * moves the credits and the suppliers' debts. The map made by lockDebts is shared state: it is
 * updated as payments are applied, so a later one builds on an earlier one.
 */
import { randomUUID } from "node:crypto"
import { z } from "zod"
import { type Decimal, plainMoney, sum } from "../../../../common/amounts.ts"
import { BusinessError, invalidInput } from "../../../../common/business-error.ts"
import { MONEY_SOURCE_TYPES } from "../../../../common/enumerations.ts"
import type {
  AppliedPurchasePayment,
  BulkPurchasePaymentsResult,
} from "../../../../common/purchasing/purchases.ts"
import type { Tx } from "../../../database/data-source.ts"
import { lockRows } from "../../../database/row-locks.ts"
import type { Purchase, PurchaseCredit } from "../../../database/tables.ts"
import { getCurrentUser, stampOf } from "../../../identity/acting-user.ts"
import { lockSeries, takeNumber } from "../../../sales/tickets/ticket-numbers.ts"
import { attachIdempotencyResult, claimIdempotencyKey } from "../../../service-access/idempotency.ts"
import {
  amountField,
  idField,
  operationIdField,
  parseBody,
  textAsSent,
} from "../../../service-access/rest/request-values.ts"
import type { LockedAccount } from "../../../treasury/accounts/accounts.ts"
import { isSettled, standingOf } from "../../../treasury/accounts/credit-standing.ts"
import { writeFinancialMovement, writeRegisterLog } from "../../../treasury/accounts/ledger.ts"
import {
  bankLabel,
  lockNamedAccounts,
  type NamedAccount,
} from "../../../treasury/register/payment-sources.ts"
import { inMoneyTransaction } from "../../../treasury/register/register-updates.ts"
import { debit } from "../money-moves.ts"
import { changeSupplierDebt } from "../suppliers.ts"
import { changeSupplierCredit, lockCreditsOf } from "./credits.ts"
import { namedAccount, soughtId } from "./requests.ts"
import { PURCHASE_NOT_FOUND } from "./views.ts"

interface Payment {
  purchase_id: number
  source: NamedAccount
  amount: number
  notes: string | null
}

const sourceSchema = z.object({
  source_type: z.enum(MONEY_SOURCE_TYPES, "Fuente del abono inválida. Usa wallet, bank o cash_register."),
  source_id: soughtId,
})
const amountSchema = z.object({
  amount: amountField("El monto del abono debe ser mayor a cero"),
  notes: textAsSent("La nota"),
})
const keySchema = z.object({ client_operation_id: operationIdField })

/**
 * The source is read before the amount, so a body wrong in both is refused for its source. An
 * empty note is stored as null.
 */
function parsePayment(purchase_id: number, body: unknown): Payment {
  const { source_type, source_id } = parseBody(sourceSchema, body)
  const source = namedAccount(source_type, source_id)
  // A wallet or bank without a usable id ends here, while a cash register passes even with id 0.
  if (!source) throw invalidInput("Debe seleccionarse una caja, banco o billetera.")
  const { amount, notes } = parseBody(amountSchema, body)
  return { purchase_id, source, amount, notes: notes || null }
}

export function processPurchasePayment(id: number, body: unknown): Promise<void> {
  const payment = parsePayment(id, body)
  const key = parseBody(keySchema, body).client_operation_id
  return inMoneyTransaction(async (tx) => {
    const claim = await claimIdempotencyKey(tx, key, "PURCHASE_PAYMENT")
    const debts = await lockDebts(tx, [id])
    // An archived purchase has no entry either, so it gets the same answer as one that does not
    // exist.
    if (!debts.has(id)) throw new BusinessError(PURCHASE_NOT_FOUND)
    const { credit } = debts.get(id)!
    if (!credit) throw new BusinessError("Esta compra no tiene crédito asociado")
    if (isSettled(credit)) throw new BusinessError("La compra ya fue pagada en su totalidad")
    // Paying the exact balance is allowed: against 24.61, a payment of 24.61 passes and 24.62 is
    // refused.
    if (payment.amount > credit.balance)
      throw new BusinessError("El monto del abono supera el saldo pendiente")
    const paid = (await applyPayments(tx, [payment], debts))[0]!
    await attachIdempotencyResult(
      tx,
      claim,
      { type: "purchase", id },
      {
        paymentId: paid.payment_id,
        paymentNumber: paid.payment_number,
        creditStatus: paid.credit_status,
        creditBalance: paid.credit_balance,
      },
    )
  })
}

const NO_PAYMENTS = "Debe enviarse al menos un abono"
/**
 * A body that is no object, a missing payments field and an empty list share one message. The
 * items stay unknown here so that parseItem can label their refusals.
 */
const bulkSchema = z.object({ payments: z.array(z.unknown(), NO_PAYMENTS).min(1, NO_PAYMENTS) }, NO_PAYMENTS)
const itemSchema = z.object({ purchase_id: idField("purchase_id inválido") })

/** A single payment's refusals, as clauses after the item's label. */
function parseItem(item: unknown, place: number): Payment {
  try {
    return parsePayment(parseBody(itemSchema, item).purchase_id, item)
  } catch (error) {
    if (!(error instanceof BusinessError)) throw error
    // Places count from 1 for the reader: "El monto..." at index 2 becomes "Abono #3: el
    // monto...".
    throw invalidInput(`Abono #${place + 1}: ${error.message.replace(/^./, (first) => first.toLowerCase())}`)
  }
}

/** In the order of the request, all or none. */
export function processBulkPayments(body: unknown): Promise<BulkPurchasePaymentsResult> {
  const asked = parseBody(bulkSchema, body).payments.map(parseItem)
  const key = parseBody(keySchema, body).client_operation_id
  // Payments for the same purchase are judged by their sum: with a balance of 100, 60 and 50 would
  // each fit, but together they make 110 and are refused.
  const byPurchase = Map.groupBy(asked, (payment) => payment.purchase_id)
  return inMoneyTransaction(async (tx) => {
    // Before any balance is looked at: the repeat of a batch that paid everything must be told that it is done.
    const claim = await claimIdempotencyKey(tx, key, "PURCHASE_PAYMENT")
    const debts = await lockDebts(tx, [...byPurchase.keys()])
    // Every purchase is checked before the first account is debited. applyPayments relies on this,
    // since it reads the debts and credits without checking them again.
    for (const [id, own] of byPurchase) assertPayable(id, debts.get(id), sum(own.map(({ amount }) => amount)))
    const result = { processed: asked.length, payments: await applyPayments(tx, asked, debts) }
    // A batch may span several purchases, but its result is filed under the purchase of the first
    // payment, which exists because the schema refuses an empty list.
    await attachIdempotencyResult(tx, claim, { type: "purchase", id: asked[0]!.purchase_id }, result)
    return result
  })
}

function assertPayable(id: number, debt: Debt | undefined, total: Decimal): void {
  if (!debt) throw invalidInput(`Compra ${id} no encontrada o archivada`)
  const { credit, purchase } = debt
  const number = purchase.purchase_number
  if (!credit) throw invalidInput(`Compra ${number} no tiene crédito asociado`)
  if (isSettled(credit)) throw invalidInput(`Compra ${number} ya está pagada en su totalidad`)
  if (total.gt(credit.balance)) {
    throw invalidInput(
      `La suma de abonos para la compra ${number} ($${plainMoney(total)}) excede el saldo disponible ($${plainMoney(credit.balance)})`,
    )
  }
}

interface Debt {
  purchase: Purchase
  credit: PurchaseCredit | undefined
}

/** By purchase; an archived one has no entry. */
async function lockDebts(tx: Tx, purchaseIds: number[]): Promise<Map<number, Debt>> {
  // Archived purchases are dropped only after the lock, when is_deleted can no longer change under
  // this transaction.
  const purchases = (await lockRows(tx, "purchases", purchaseIds)).filter((purchase) => !purchase.is_deleted)
  const credits = await lockCreditsOf(tx, "purchase_credits", purchaseIds)
  const creditOf = new Map(credits.map((credit) => [credit.purchase_id, credit]))
  return new Map(purchases.map((purchase) => [purchase.id, { purchase, credit: creditOf.get(purchase.id) }]))
}

const NO_SOURCE = {
  wallet: "Billetera no encontrada",
  bank: "Banco no encontrado",
  cash_register: "Caja registradora no encontrada",
}

/** For debts that the caller has locked and found large enough. */
async function applyPayments(tx: Tx, payments: Payment[], debts: Map<number, Debt>) {
  await lockSeries(tx, "PURCHASE_PAYMENT")
  const findAccount = await lockNamedAccounts(
    tx,
    payments.map(({ source }) => source),
  )
  const applied: AppliedPurchasePayment[] = []
  for (const payment of payments) {
    const { purchase_id, source, amount } = payment
    const debt = debts.get(purchase_id)!
    const account = findAccount(source)
    // This can be reached after earlier payments of the batch were written; the throw undoes them
    // with the transaction.
    if (!account || account.isArchived) throw new BusinessError(NO_SOURCE[source.type])
    await debit(tx, account, amount)
    const written = await writePayment(tx, debt.purchase, account, payment)
    const { id, total_amount, paid_amount } = debt.credit!
    // With a total of 1000 and nothing paid, payments of 400 and 600 take paid_amount first to
    // 400, then to 1000.
    const standing = standingOf(total_amount, sum([paid_amount, amount]))
    await changeSupplierCredit(tx, id, standing)
    // Kept for the next payment on the same purchase. Without it the standing after the 600 would
    // be worked out from the old 0 and lose the 400.
    debt.credit = { ...debt.credit!, ...standing }
    applied.push({
      purchase_id,
      ...written,
      credit_status: standing.status,
      credit_balance: standing.balance,
    })
  }
  const bySupplier = Map.groupBy(payments, ({ purchase_id }) => debts.get(purchase_id)!.purchase.supplier_id)
  // A supplier gets one change for the sum of its payments. Ascending ids give concurrent batches
  // the same order of suppliers, so that two of them do not each hold a row the other wants.
  for (const [supplierId, own] of [...bySupplier].sort(([a], [b]) => a - b)) {
    await changeSupplierDebt(tx, supplierId, sum(own.map(({ amount }) => amount)).neg())
  }
  return applied
}

/** The payment under its number, and its row in the log of the account that paid. */
async function writePayment(tx: Tx, purchase: Purchase, account: LockedAccount, { amount, notes }: Payment) {
  const payment_number = await takeNumber(tx, "PURCHASE_PAYMENT")
  // For a wallet or bank the same uuid becomes the referenceCode of the movement, which ties it to
  // the payment row. A register's log names the payment only by its number, in the description.
  const uuid = randomUUID()
  const { id } = await tx
    .insertInto("purchase_payments")
    .values({
      purchase_id: purchase.id,
      payment_number,
      amount,
      notes,
      uuid,
      source_type: account.type,
      source_id: account.id,
      ...(account.type === "bank"
        ? {
            payment_method: "TRANSFER",
            bank_id: account.id,
            bank_name: bankLabel(account.name, account.accountNumber!),
          }
        : { payment_method: "CASH" }),
      ...stampOf(getCurrentUser()),
    })
    .returning("id")
    .executeTakeFirstOrThrow()
  const entry = { amount, description: `Abono ${payment_number} - Compra ${purchase.purchase_number}` }
  // Registers have a log of their own, while wallets and banks share the financial movements. In
  // both the amount stays positive, and the direction or the type says that money left.
  if (account.type === "cash_register") {
    await writeRegisterLog(tx, account.id, [
      { ...entry, movementType: "PURCHASE_PAYMENT", direction: "OUT", affectsBalance: true },
    ])
  } else {
    await writeFinancialMovement(
      tx,
      {
        ...entry,
        movementType: "EXPENSE",
        concept: "PURCHASE_PAYMENT",
        source: account,
        referenceCode: uuid,
      },
      getCurrentUser(),
    )
  }
  return { payment_id: id, payment_number }
}
