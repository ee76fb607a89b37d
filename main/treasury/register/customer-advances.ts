/*
 * Keeps the money that customers leave in advance, as a running `advance_balance` on the customer.
 * Creating an advance opens its own transaction, books the income in a register, bank or wallet,
 * stores the advance and raises the balance. Consuming and restoring run in the caller's
 * transaction and change only that balance, not the stored advances or an account. All three lock
 * the customer first, so parallel payments cannot spend the same money twice.
 */
import { randomUUID } from "node:crypto"
import { type Insertable, type Selectable, sql } from "kysely"
import { roundMoney } from "../../../common/amounts.ts"
import { BusinessError, notFound } from "../../../common/business-error.ts"
import type { MoneySourceType } from "../../../common/enumerations.ts"
import { INSUFFICIENT_ADVANCE } from "../../../common/refusal-codes.ts"
import type { Tx } from "../../database/data-source.ts"
import { lockRow } from "../../database/row-locks.ts"
import type { CustomerAdvance, CustomerAdvanceTable, CustomerTable } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import { moveFunds } from "../accounts/bank-movements.ts"
import { moveCash } from "./cash-register.ts"
import { lockPaymentSource } from "./payment-sources.ts"

/**
 * The code lets a caller tell this refusal from other business errors without reading its text.
 */
class InsufficientAdvanceError extends BusinessError {
  constructor(message: string) {
    super(message, { code: INSUFFICIENT_ADVANCE })
  }
}

/** A thousand and a half reads 1.000,5. */
const amountText = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 2 })

export interface CustomerAdvanceParams {
  customerId: number
  amount: number
  description: string
  destinationType: MoneySourceType
  /** The bank or wallet; cash always goes into the acting user's own register. */
  destinationId: number | null
}

/** The customer as it stands, held until the transaction ends. */
async function lockCustomer(tx: Tx, customerId: number): Promise<Selectable<CustomerTable>> {
  const customer = await lockRow(tx, "customers", customerId)
  if (!customer) throw notFound("Cliente no encontrado")
  return customer
}

/** Money that a customer leaves to pay later purchases with. */
export function createCustomerAdvance(
  params: CustomerAdvanceParams,
): Promise<{ advance: CustomerAdvance; customer: Selectable<CustomerTable> }> {
  const user = getCurrentUser()
  return inTransaction(async (tx) => {
    // The customer is locked before the account that takes the money. A transaction that locked
    // the same two the other way round could deadlock with this one.
    const { name } = await lockCustomer(tx, params.customerId)
    const referenceCode = randomUUID()
    // Building this row already moves the money: `registerAdvanceIncome` runs inside the literal,
    // because only its answer gives the register's id when `destinationId` is null for cash.
    const row: Insertable<CustomerAdvanceTable> = {
      customer_id: params.customerId,
      amount: roundMoney(params.amount),
      description: params.description,
      destination_type: params.destinationType,
      destination_id: await registerAdvanceIncome(
        tx,
        params,
        `Anticipo cliente ${name}: ${params.description}`,
        referenceCode,
      ),
      reference_code: referenceCode,
      ...stampOf(user),
    }
    const advance = await tx
      .insertInto("customer_advances")
      .values(row)
      .returningAll()
      .executeTakeFirstOrThrow()
    // The balance grows by the amount that the insert returned, so the stored advance and the
    // customer's balance agree to the cent.
    return { advance, customer: await changeAdvanceBalance(tx, params.customerId, advance.amount) }
  })
}

/** Puts the money where it was handed over and answers the id of that account. */
async function registerAdvanceIncome(
  tx: Tx,
  { amount, destinationType, destinationId }: CustomerAdvanceParams,
  description: string,
  referenceCode: string,
): Promise<number> {
  const account = await lockPaymentSource(tx, destinationType, destinationId)
  if (!account) throw notFound(destinationType === "bank" ? "Banco no encontrado" : "Billetera no encontrada")
  if (account.isArchived) throw notFound("La cuenta destino está archivada")
  // Cash is written to the register's log, which takes no reference code; a bank or wallet
  // movement carries the same code as the advance.
  if (account.type === "cash_register") {
    await moveCash(tx, account.id, [
      { movementType: "CUSTOMER_ADVANCE", direction: "IN", amount, affectsBalance: true, description },
    ])
    return account.id
  }
  const { type, id } = account
  await moveFunds(
    tx,
    { account: { type, id }, change: amount, concept: "CUSTOMER_ADVANCE", description, referenceCode },
    getCurrentUser(),
  )
  return id
}

/** Pays with money that the customer left before. */
export async function consumeCustomerAdvance(tx: Tx, customerId: number, amount: number): Promise<void> {
  // Written as a negation so that NaN is refused too: `amount <= 0` would be false for it, and so
  // would the comparison with the balance below.
  if (!(amount > 0)) throw new InsufficientAdvanceError("El monto de anticipo debe ser mayor a cero")
  const { advance_balance: available } = await lockCustomer(tx, customerId)
  // The whole advance may be used: with 1000.5 available, 1000.5 passes and leaves zero, while
  // 1000.51 is refused.
  if (amount > available) {
    throw new InsufficientAdvanceError(
      `El anticipo del cliente es insuficiente. Disponible: $${amountText.format(available)}.`,
    )
  }
  await changeAdvanceBalance(tx, customerId, -amount)
}

/** Gives back what a voided or reversed payment had used. */
export async function restoreCustomerAdvance(tx: Tx, customerId: number, amount: number): Promise<void> {
  // A payment that used no advance can be passed here as zero: nothing is locked or changed.
  if (amount <= 0) return
  await lockCustomer(tx, customerId)
  await changeAdvanceBalance(tx, customerId, amount)
}

/**
 * Adds to the stored column instead of writing a value computed earlier, and does so in `numeric`,
 * free of binary fractions: 1000.5 with a change of -700.25 becomes 300.25. It checks no lower
 * limit itself; `consumeCustomerAdvance` does that under the lock.
 */
const changeAdvanceBalance = (tx: Tx, customerId: number, change: number) =>
  tx
    .updateTable("customers")
    .set({
      advance_balance: sql<number>`round(advance_balance + ${roundMoney(change)}::numeric, 2)`,
      updated_at: sql<Date>`now()`,
    })
    .where("id", "=", customerId)
    .returningAll()
    .executeTakeFirstOrThrow()
