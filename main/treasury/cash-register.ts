/*
 * Keeps one cash drawer per user: finds or creates it, logs what goes in and out, reads it back
 * and corrects it to a counted amount. Writes take the caller's transaction, so log rows and
 * balance commit or roll back together; the owner's own adjustment opens one itself. Movements
 * always land in the acting user's register, while an adjustment names its register by id. Reads
 * go straight to the data source and create nothing, so a user without a register sees zeros and
 * an empty log.
 */
import { sql } from "kysely"
import { Decimal, roundMoney, sum } from "../../common/amounts.ts"
import { BusinessError, invalidInput } from "../../common/business-error.ts"
import type {
  CashRegisterBalance,
  CashRegisterLogEntry,
  RegisterAdjustmentResult,
} from "../../common/treasury/cash-register.ts"
import { getCurrentUser, isPrivilegedUser } from "../access/acting-user.ts"
import { type DataSource, getDataSource, type Tx } from "../database/data-source.ts"
import { lockRow } from "../database/row-locks.ts"
import { inTransaction } from "../database/transaction.ts"
import { changeBalance } from "./accounts.ts"
import { type Actor, type CashMovementParams, writeFinancialMovement, writeRegisterLog } from "./ledger.ts"

export interface UserRegister {
  id: number
  balance: number
  baseAmount: number
  updatedAt: Date
}

// Nothing in the schema keeps a user to one register: where a restored database holds two, all use the first.
const findRegister = (source: DataSource | Tx, userId: number): Promise<UserRegister | undefined> =>
  source
    .selectFrom("cash_register")
    .select(["id", "balance", "base_amount as baseAmount", "updated_at as updatedAt"])
    .where("user_id", "=", userId)
    .orderBy("id")
    .limit(1)
    .executeTakeFirst()

/** Names the advisory lock under which a user's register is created. */
const REGISTER_CREATION = 4101

/**
 * Safe to call repeatedly within a transaction: once the row exists, the first lookup answers and
 * no lock is taken. Only a user's first use pays for the lock.
 */
export async function getOrCreateCashRegisterForUser(tx: Tx, userId: number): Promise<UserRegister> {
  const existing = await findRegister(tx, userId)
  if (existing) return existing
  // Two first uses at once wait for one another here; the second finds what the first created.
  await sql`select pg_advisory_xact_lock(${REGISTER_CREATION}, ${userId})`.execute(tx)
  // The lookup has to be repeated once the lock is held. A transaction that waited made its first
  // lookup before the other one committed, and inserting on that old answer would give the user a
  // second register.
  const created = await findRegister(tx, userId)
  if (created) return created
  // Only the owner of the register is given; the balance, base amount and date come from the
  // column defaults and are read back by the same statement.
  return tx
    .insertInto("cash_register")
    .values({ user_id: userId })
    .returning(["id", "balance", "base_amount as baseAmount", "updated_at as updatedAt"])
    .executeTakeFirstOrThrow()
}

export const getOrCreateCashRegisterForCurrentUser = (tx: Tx): Promise<UserRegister> =>
  getOrCreateCashRegisterForUser(tx, getCurrentUser().user_id)

/** Writes the movements to the acting user's register, in order, and applies them to its balance. */
export async function registerCashMovements(tx: Tx, movements: CashMovementParams[]): Promise<void> {
  // Leaves before the register is looked up, so an empty list does not create one.
  if (movements.length === 0) return
  const register = await getOrCreateCashRegisterForCurrentUser(tx)
  // Every movement is logged, including those that leave the balance alone.
  await writeRegisterLog(tx, register.id, movements)
  // Signed total of the movements that count towards the balance. IN 300, OUT 120 and an OUT 50
  // with affectsBalance false give 300 - 120 = 180, though three rows were logged.
  const change = sum(
    movements
      .filter((movement) => movement.affectsBalance)
      .map((movement) => (movement.direction === "IN" ? movement.amount : -movement.amount)),
  )
  // Movements that cancel out, such as IN 100 and OUT 100, stay in the log without touching the
  // balance.
  if (!change.isZero()) await changeBalance(tx, { type: "cash_register", id: register.id }, change)
}

export const registerCashMovement = (tx: Tx, movement: CashMovementParams): Promise<void> =>
  registerCashMovements(tx, [movement])

/**
 * The id 0 marks a user who has no register yet. It belongs to no row, so it must not be passed on
 * as a register to adjust.
 */
export async function getCashRegisterBalance(): Promise<CashRegisterBalance> {
  const register = await findRegister(getDataSource(), getCurrentUser().user_id)
  return register ?? { id: 0, balance: 0, baseAmount: 0, updatedAt: new Date() }
}

/**
 * Differs from the lookup by user id in its shorter default of 50 rows and in reading for the
 * acting user.
 */
export const getCashRegisterLogs = (limit = 50): Promise<CashRegisterLogEntry[]> =>
  getCashRegisterLogsByUserId(getDataSource(), getCurrentUser().user_id, limit)

/** The latest movements, newest first. */
export async function getCashRegisterLogsByUserId(
  source: DataSource | Tx,
  userId: number,
  limit = 200,
): Promise<CashRegisterLogEntry[]> {
  // Goes through the same lookup as the writes, so a user with two registers sees the log of the
  // one that is being written to.
  const register = await findRegister(source, userId)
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

export interface RegisterAdjustmentParams {
  registerId: number
  targetBalance: number
  reason: string
  actor: Actor
  /** What the ledger of the business says of it. */
  financialDescription: string
}

/** Sets a register to what was counted in its drawer; the difference is logged. */
export async function adjustCashRegisterToTarget(
  tx: Tx,
  { registerId, targetBalance, reason, actor, financialDescription }: RegisterAdjustmentParams,
): Promise<RegisterAdjustmentResult> {
  // The row is locked before its balance is read. Otherwise a sale between the read and the change
  // would be added on top of a difference worked out without it, and the register would miss the
  // target.
  const register = await lockRow(tx, "cash_register", registerId)
  if (!register) throw new BusinessError("Caja no encontrada", { status: 404 })
  const previousBalance = register.balance
  const newBalance = roundMoney(targetBalance)
  // With 1000 in the register and a target of 850 the difference is -150: the balance drops by
  // 150, the log gets an OUT of 150 and the ledger an EXPENSE of 150.
  const difference = roundMoney(new Decimal(newBalance).minus(previousBalance))
  // A count that matches leaves no trace in the log or the ledger, and noChange tells the caller
  // so.
  if (difference === 0) return { previousBalance, newBalance: previousBalance, difference, noChange: true }

  const incoming = difference > 0
  // Log and ledger take a positive amount and carry the sign in the direction and the movement
  // type; only changeBalance receives the signed difference.
  const amount = Math.abs(difference)
  const account = { type: "cash_register", id: registerId } as const
  await changeBalance(tx, account, difference)
  await writeRegisterLog(
    tx,
    registerId,
    [
      {
        movementType: "ADMIN_ADJUSTMENT",
        direction: incoming ? "IN" : "OUT",
        amount,
        affectsBalance: true,
        description: `Ajuste manual del administrador. ${reason}`,
      },
    ],
    actor,
  )
  // The register is the destination of money found in excess and the source of money found
  // missing, so just one of the two keys is set.
  await writeFinancialMovement(
    tx,
    {
      amount,
      movementType: incoming ? "INCOME" : "EXPENSE",
      concept: "ADJUSTMENT",
      description: financialDescription,
      [incoming ? "destination" : "source"]: account,
    },
    actor,
  )
  return { previousBalance, newBalance, difference, noChange: false }
}

/** The owner counts the own drawer and says what is in it. */
export async function adjustCurrentUserCashRegister(
  targetBalance: unknown,
  reason: unknown,
): Promise<RegisterAdjustmentResult> {
  const user = getCurrentUser()
  // Checked before the input, so a user without the right gets the 403 whatever was sent.
  if (!isPrivilegedUser(user)) {
    throw new BusinessError("Solo el propietario puede ajustar el saldo de la caja", { status: 403 })
  }
  // Number.isFinite turns away NaN and the infinities, which are of type number as well. Zero is
  // accepted, for an emptied drawer.
  if (typeof targetBalance !== "number" || !Number.isFinite(targetBalance) || targetBalance < 0) {
    throw invalidInput("El saldo objetivo debe ser un número mayor o igual a cero")
  }
  // A reason that is missing, blank or not a string becomes the fixed note, so the descriptions
  // never end in nothing.
  const note = (typeof reason === "string" && reason.trim()) || "Sin nota"
  return inTransaction(async (tx) => {
    // An owner without a register gets one here, in the same transaction; if the adjustment fails,
    // the new register is rolled back too.
    const register = await getOrCreateCashRegisterForUser(tx, user.user_id)
    return adjustCashRegisterToTarget(tx, {
      registerId: register.id,
      targetBalance,
      reason: note,
      actor: user,
      financialDescription: `Ajuste manual del administrador a su caja. ${note}`,
    })
  })
}
