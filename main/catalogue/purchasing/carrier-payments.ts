import { sql } from "kysely"
import { z } from "zod"
import { MONEY_TOLERANCE, sum } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import type { CarrierPaymentResult, CarrierPaymentView } from "../../../common/purchasing/carriers.ts"
import { type DataSource, getDataSource, type Tx } from "../../database/data-source.ts"
import { lockRow } from "../../database/row-locks.ts"
import type { CarrierCredit } from "../../database/tables.ts"
import { getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import { attachIdempotencyResult, claimIdempotencyKey } from "../../service-access/idempotency.ts"
import { type Bounds, parseDateParameter, parseDateRange } from "../../service-access/rest/date-range.ts"
import {
  amountField,
  idField,
  numberField,
  operationIdField,
  optionalText,
  parseBody,
  readId,
} from "../../service-access/rest/request-values.ts"
import type { LockedAccount } from "../../treasury/accounts/accounts.ts"
import { isSettled, standingOf } from "../../treasury/accounts/credit-standing.ts"
import { writeFinancialMovement, writeRegisterLog } from "../../treasury/accounts/ledger.ts"
import { bankLabel, lockPaymentSource, type NamedAccount } from "../../treasury/register/payment-sources.ts"
import { inMoneyTransaction } from "../../treasury/register/register-updates.ts"
import { debit } from "./money-moves.ts"
import { changeFreightCredit } from "./purchases/credits.ts"

const paymentSchema = z.object({
  carrier_credit_id: idField("carrier_credit_id es requerido"),
  amount: amountField("El monto del abono debe ser mayor a cero"),
  payment_method: z.enum(["CASH", "BANK", "WALLET"], "payment_method inválido. Usa CASH, BANK o WALLET."),
  bank_id: numberField("El banco no es válido").nullable().default(null),
  wallet_id: numberField("La billetera no es válida").nullable().default(null),
  description: optionalText("La descripción"),
  client_operation_id: operationIdField,
})

type CarrierPaymentRequest = z.output<typeof paymentSchema>

const NO_ACCOUNT = {
  bank: "Banco no encontrado o archivado",
  wallet: "Billetera no encontrada o archivada",
  cash_register: "Caja registradora no encontrada",
}

function accountOf({ payment_method, bank_id, wallet_id }: CarrierPaymentRequest): NamedAccount {
  const refuse = (message: string): never => {
    throw new BusinessError(message)
  }
  if (payment_method === "BANK") {
    if (bank_id === null || wallet_id !== null) refuse("Para BANK se requiere bank_id y sin wallet_id")
    return { type: "bank", id: readId(bank_id) ?? refuse("Debe seleccionarse un banco") }
  }
  if (payment_method === "WALLET") {
    if (wallet_id === null || bank_id !== null) refuse("Para WALLET se requiere wallet_id y sin bank_id")
    return { type: "wallet", id: readId(wallet_id) ?? refuse("Debe seleccionarse una billetera") }
  }
  if (bank_id !== null || wallet_id !== null) refuse("El método CASH no admite banco ni billetera asociados")
  return { type: "cash_register", id: 0 }
}

export function processCarrierPayment(body: unknown): Promise<CarrierPaymentResult> {
  const request = parseBody(paymentSchema, body)
  const { client_operation_id, ...payment } = request
  return inMoneyTransaction(async (tx) => {
    const claim = await claimIdempotencyKey(tx, client_operation_id, "PURCHASE_PAYMENT")
    const credit = await lockRow(tx, "carrier_credits", payment.carrier_credit_id)
    if (!credit) throw new BusinessError("Crédito de transportista no encontrado")
    if (isSettled(credit)) throw new BusinessError("Este crédito ya está pagado en su totalidad")
    if (payment.amount > credit.balance)
      throw new BusinessError("El monto del abono supera el saldo pendiente")
    const named = accountOf(request)
    const description = payment.description ?? (await describePayment(tx, credit))
    const account = await lockPaymentSource(tx, named.type, named.id)
    if (!account || account.isArchived) throw new BusinessError(NO_ACCOUNT[named.type])
    await debit(tx, account, payment.amount)
    const financial_movement_id = await registerMovement(tx, account, payment.amount, description)
    const { id } = await tx
      .insertInto("carrier_payments")
      .values({ ...payment, description, financial_movement_id, ...stampOf(getCurrentUser()) })
      .returning("id")
      .executeTakeFirstOrThrow()
    // A last cent is forgiven, unlike that of a supplier.
    const standing = standingOf(credit.total, sum([credit.paid_amount, payment.amount]), MONEY_TOLERANCE)
    await changeFreightCredit(tx, credit.id, standing)
    const { status, balance } = standing
    const outcome = status === "PAID" ? "Flete pagado en su totalidad" : "Abono registrado"
    const message = `${outcome}. Saldo pendiente: $${balance}`
    const result = { payment_id: id, credit_status: status, credit_balance: balance, message }
    await attachIdempotencyResult(tx, claim, { type: "purchase", id: credit.purchase_id }, result)
    return result
  })
}

async function describePayment(tx: Tx, credit: CarrierCredit): Promise<string> {
  const { name, purchase_number } = await tx
    .selectFrom(["carriers", "purchases"])
    .select(["carriers.name", "purchase_number"])
    .where("carriers.id", "=", credit.carrier_id)
    .where("purchases.id", "=", credit.purchase_id)
    .executeTakeFirstOrThrow()
  return `Abono transportista ${name} - Compra Nº ${purchase_number}`
}

/** Every freight payment stands in the business's ledger. The register's log only mentions one made in cash. */
async function registerMovement(tx: Tx, { type, id }: LockedAccount, amount: number, description: string) {
  const inCash = type === "cash_register"
  if (inCash) {
    await writeRegisterLog(tx, id, [
      { movementType: "CARRIER_PAYMENT", direction: "OUT", amount, affectsBalance: false, description },
    ])
  }
  const source = { type, id: inCash ? null : id }
  return writeFinancialMovement(
    tx,
    { amount, movementType: "EXPENSE", concept: "CARRIER_PAYMENT", description, source },
    getCurrentUser(),
  )
}

/** Newest first. */
export async function readCarrierPayments(
  source: DataSource,
  { carrierId, bounds, limit }: { carrierId?: number; bounds?: Bounds; limit?: number },
): Promise<CarrierPaymentView[]> {
  const rows = await source
    .selectFrom("carrier_payments as payment")
    .innerJoin("carrier_credits as credit", "credit.id", "carrier_credit_id")
    .innerJoin("carriers", "carriers.id", "credit.carrier_id")
    .leftJoin("banks", "banks.id", "bank_id")
    .leftJoin("wallets", "wallets.id", "wallet_id")
    .select([
      "payment.id",
      "carrier_credit_id",
      "credit.carrier_id",
      "carriers.name as carrier_name",
      "amount",
    ])
    .select(["payment_method", "payment.description", "payment.created_at", "payment.created_by"])
    .select([
      "bank_id",
      "banks.name as bankName",
      "account_number",
      "wallet_id",
      "wallets.name as walletName",
    ])
    .$if(carrierId !== undefined, (rows) => rows.where("credit.carrier_id", "=", carrierId!))
    .$if(bounds !== undefined, (rows) =>
      rows.where(sql<boolean>`payment.created_at between ${bounds!.dateStart} and ${bounds!.dateEnd}`),
    )
    .orderBy("payment.created_at", "desc")
    .orderBy("payment.id", "desc")
    .$if(limit !== undefined, (rows) => rows.limit(limit!))
    .execute()
  return rows.map(({ bank_id, bankName, account_number, wallet_id, walletName, ...payment }) => ({
    ...payment,
    bank: bank_id === null ? null : { id: bank_id, name: bankLabel(bankName!, account_number!).trim() },
    wallet: wallet_id === null ? null : { id: wallet_id, name: walletName! },
    created_at: payment.created_at.toISOString(),
  }))
}

/** The days bound the list only when both are given. */
export const listCarrierPayments = ({ carrier_id, from, to }: Record<string, unknown>) =>
  readCarrierPayments(getDataSource(), {
    carrierId: readId(carrier_id),
    bounds: from && to ? parseDateRange(parseDateParameter(from), parseDateParameter(to)) : undefined,
  })
