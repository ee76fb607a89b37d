import { sql } from "kysely"
import { z } from "zod"
import { Decimal, roundMoney, sum } from "../../../common/amounts.ts"
import { BusinessError, conflict } from "../../../common/business-error.ts"
import { REGISTER_CHANGED } from "../../../common/treasury/cash-close.ts"
import type {
  CashRegisterBalance,
  CashRegisterLogEntry,
  RegisterAdjustmentResult,
} from "../../../common/treasury/cash-register.ts"
import { type DataSource, getDataSource, type Tx } from "../../database/data-source.ts"
import { refuseMissing } from "../../database/foreign-key-violation.ts"
import { lockRow, noteLocks } from "../../database/row-locks.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { ownersOnly } from "../../identity/rights.ts"
import {
  amountField,
  numberField,
  parseBody,
  requiredText,
} from "../../service-access/rest/request-values.ts"
import { addToBalance, changeBalance } from "../accounts/accounts.ts"
import {
  type Actor,
  type CashMovementParams,
  writeFinancialMovement,
  writeRegisterLog,
} from "../accounts/ledger.ts"

export interface UserRegister {
  id: number
  balance: number
  baseAmount: number
  updatedAt: Date
}

// Nothing in the schema keeps a user to one register: where a restored database holds two, all use the first.
const getCashRegisterByUserId = (
  source: DataSource | Tx,
  userId: number,
): Promise<UserRegister | undefined> =>
  source
    .selectFrom("cash_register")
    .select(["id", "balance", "base_amount as baseAmount", "updated_at as updatedAt"])
    .where("user_id", "=", userId)
    .orderBy("id")
    .limit(1)
    .executeTakeFirst()

/** Names the advisory lock under which a user's register is created. */
const REGISTER_CREATION = 1

export async function getOrCreateCashRegisterForUser(tx: Tx, userId: number): Promise<UserRegister> {
  const existing = await getCashRegisterByUserId(tx, userId)
  if (existing) return existing
  // Two first uses at once wait for one another here; the second finds what the first created.
  await sql`select pg_advisory_xact_lock(${REGISTER_CREATION}, ${userId})`.execute(tx)
  const created = await getCashRegisterByUserId(tx, userId)
  if (created) return created
  const write = tx
    .insertInto("cash_register")
    .values({ user_id: userId })
    .returning(["id", "balance", "base_amount as baseAmount", "updated_at as updatedAt"])
    .executeTakeFirstOrThrow()
  // A token can outlive its user, when a backup from before that user is restored.
  return refuseMissing(write, () => new BusinessError("No autorizado", { status: 401 }))
}

/** "Caja de Ana Ruiz": a register as lists and ledgers name it. */
export const registerLabel = (holder: string): string => `Caja de ${holder}`.trim()

export const getOrCreateCashRegisterForCurrentUser = (tx: Tx): Promise<UserRegister> =>
  getOrCreateCashRegisterForUser(tx, getCurrentUser().user_id)

const netChange = (movements: CashMovementParams[]) =>
  sum(
    movements
      .filter((movement) => movement.affectsBalance)
      .map((movement) => roundMoney(movement.direction === "IN" ? movement.amount : -movement.amount)),
  )

/** Writes the movements to a register's log, in order, and applies them to its balance. Answers the rows' ids. */
export async function moveCash(
  tx: Tx,
  registerId: number,
  movements: CashMovementParams[],
  actor?: Actor | null,
): Promise<number[]> {
  const change = netChange(movements)
  // The balance first: under its lock the log's order is the order in which the balance changed.
  if (!change.isZero()) await changeBalance(tx, { type: "cash_register", id: registerId }, change)
  return writeRegisterLog(tx, registerId, movements, actor)
}

/** `moveCash` on the acting user's own register. Every cash sale does this, so one statement finds and changes it. */
export async function registerCashMovements(tx: Tx, movements: CashMovementParams[]): Promise<void> {
  if (movements.length === 0) return
  const own = await addToBalance(tx, "cash_register", netChange(movements))
    .where(
      "id",
      "=",
      sql<number>`(select min(id) from cash_register where user_id = ${getCurrentUser().user_id})`,
    )
    .returning("id")
    .executeTakeFirst()
  if (own) {
    noteLocks(tx, "cash_register", [own.id])
    await writeRegisterLog(tx, own.id, movements)
  } else await moveCash(tx, (await getOrCreateCashRegisterForCurrentUser(tx)).id, movements)
}

export const registerCashMovement = (tx: Tx, movement: CashMovementParams): Promise<void> =>
  registerCashMovements(tx, [movement])

export async function getCashRegisterBalance(): Promise<CashRegisterBalance> {
  const register = await getCashRegisterByUserId(getDataSource(), getCurrentUser().user_id)
  return register ?? { id: 0, balance: 0, baseAmount: 0, updatedAt: new Date() }
}

export const getCashRegisterLogs = (limit = 50): Promise<CashRegisterLogEntry[]> =>
  getCashRegisterLogsByUserId(getDataSource(), getCurrentUser().user_id, limit)

/** The latest movements, newest first. */
export async function getCashRegisterLogsByUserId(
  source: DataSource | Tx,
  userId: number,
  limit = 200,
): Promise<CashRegisterLogEntry[]> {
  const register = await getCashRegisterByUserId(source, userId)
  if (!register) return []
  return source
    .selectFrom("cash_register_log")
    .select([
      "id",
      "movement_type as movementType",
      "direction",
      "amount",
      "affects_balance as affectsBalance",
      "invoice_id as invoiceId",
      "payment_id as paymentId",
      "credit_note_id as creditNoteId",
      "is_credit_related as isCreditRelated",
      "description",
      "created_at as createdAt",
    ])
    .where("cash_register_id", "=", register.id)
    .orderBy("id", "desc")
    .limit(limit)
    .execute()
}

export const seenBalanceField = numberField("El saldo visto no es válido").nullish()

/**
 * Refuses a count if the balance has changed since: the money of a later sale would be booked as missing. Call it under
 * the register's lock.
 */
export function assertStillSeen(
  seen: number | null | undefined,
  balance: number,
  changed = REGISTER_CHANGED,
): void {
  if (typeof seen === "number" && roundMoney(seen) !== balance) throw conflict(changed)
}

export interface RegisterAdjustmentParams {
  registerId: number
  targetBalance: number
  seenBalance: number | null | undefined
  reason: string
  actor: Actor
  /** What the ledger of the business says of it. */
  financialDescription: string
}

/** Sets a register to what was counted in its drawer; the difference is logged. */
export async function adjustCashRegisterToTarget(
  tx: Tx,
  { registerId, targetBalance, seenBalance, reason, actor, financialDescription }: RegisterAdjustmentParams,
): Promise<RegisterAdjustmentResult> {
  const register = await lockRow(tx, "cash_register", registerId)
  if (!register) throw new BusinessError("Caja no encontrada", { status: 404 })
  const previousBalance = register.balance
  assertStillSeen(seenBalance, previousBalance)
  const newBalance = roundMoney(targetBalance)
  const difference = roundMoney(new Decimal(newBalance).minus(previousBalance))
  if (difference === 0) return { previousBalance, newBalance: previousBalance, difference, noChange: true }

  await bookDifference(tx, registerId, difference, actor, {
    movementType: "ADMIN_ADJUSTMENT",
    description: `Ajuste manual del administrador. ${reason}`,
    financialDescription,
  })
  return { previousBalance, newBalance, difference, noChange: false }
}

/** Cash that appeared in a drawer or went missing: both the register's log and the business's ledger tell of it. */
export async function bookDifference(
  tx: Tx,
  registerId: number,
  difference: number,
  actor: Actor,
  {
    financialDescription,
    ...logged
  }: Pick<CashMovementParams, "movementType" | "description"> & { financialDescription: string },
): Promise<void> {
  const incoming = difference > 0
  const amount = Math.abs(difference)
  const direction = incoming ? "IN" : "OUT"
  await moveCash(tx, registerId, [{ ...logged, direction, amount, affectsBalance: true }], actor)
  await writeFinancialMovement(
    tx,
    {
      amount,
      movementType: incoming ? "INCOME" : "EXPENSE",
      concept: "ADJUSTMENT",
      description: financialDescription,
      [incoming ? "destination" : "source"]: { type: "cash_register", id: registerId },
    },
    actor,
  )
}

const adjustmentSchema = z.object({
  target_balance: amountField("El saldo objetivo debe ser un número mayor o igual a cero", {
    zeroAllowed: true,
  }),
  reason: requiredText("").catch("Sin nota"),
  seen_balance: seenBalanceField,
})

export const parseRegisterAdjustment = (body: unknown) => parseBody(adjustmentSchema, body)

export const requireRegisterAdjuster = ownersOnly("Solo el propietario puede ajustar el saldo de la caja")

/** The owner counts the own drawer and says what is in it. */
export async function adjustCurrentUserCashRegister(
  targetBalance: unknown,
  reason: unknown,
  seenBalance?: unknown,
): Promise<RegisterAdjustmentResult> {
  requireRegisterAdjuster()
  const user = getCurrentUser()
  const asked = parseRegisterAdjustment({ target_balance: targetBalance, reason, seen_balance: seenBalance })
  return inTransaction(async (tx) =>
    adjustCashRegisterToTarget(tx, {
      registerId: (await getOrCreateCashRegisterForUser(tx, user.user_id)).id,
      targetBalance: asked.target_balance,
      seenBalance: asked.seen_balance,
      reason: asked.reason,
      actor: user,
      financialDescription: `Ajuste manual del administrador a su caja. ${asked.reason}`,
    }),
  )
}
