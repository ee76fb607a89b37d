import { roundMoney } from "../../../common/amounts.ts"
import type {
  CashRegisterMovementType,
  MovementConcept,
  MovementDirection,
  MovementType,
} from "../../../common/enumerations.ts"
import type { Tx } from "../../database/data-source.ts"
import { type CurrentUser, getCurrentUserOrNull, stampOf } from "../../identity/acting-user.ts"

/** Who a row names as its author. */
export type Actor = Pick<CurrentUser, "full_name" | "user_id">

/** The author of bank movements that a till writes while nobody is signed in. */
export const OFFLINE_ACTOR: Actor = { full_name: "offline", user_id: 1 }

export interface CashMovementParams {
  movementType: CashRegisterMovementType
  direction: MovementDirection
  amount: number
  affectsBalance: boolean
  invoiceId?: number | null
  paymentId?: number | null
  creditNoteId?: number | null
  isCreditRelated?: boolean
  description: string
}

const movingCash = new WeakSet<Tx>()

/** Whether the transaction wrote into a register's log, as everything does that moves cash. */
export const hasMovedCash = (tx: Tx): boolean => movingCash.has(tx)

/** Adds rows to a register's log, in order, and answers their ids; the balance is the caller's matter. */
export async function writeRegisterLog(
  tx: Tx,
  registerId: number,
  movements: CashMovementParams[],
  actor: Actor | null = getCurrentUserOrNull(),
): Promise<number[]> {
  if (movements.length === 0) return []
  movingCash.add(tx)
  const rows = await tx
    .insertInto("cash_register_log")
    .values(
      movements.map((movement) => ({
        cash_register_id: registerId,
        movement_type: movement.movementType,
        direction: movement.direction,
        amount: roundMoney(movement.amount),
        affects_balance: movement.affectsBalance,
        invoice_id: movement.invoiceId ?? null,
        payment_id: movement.paymentId ?? null,
        credit_note_id: movement.creditNoteId ?? null,
        is_credit_related: movement.isCreditRelated ?? false,
        description: movement.description,
        created_by: actor?.full_name ?? null,
        created_by_id: actor?.user_id ?? null,
      })),
    )
    .returning("id")
    .execute()
  return rows.map((row) => row.id)
}

export interface FinancialMovementParams {
  amount: number
  movementType: MovementType
  concept: MovementConcept
  description: string
  /** Absent when the money comes from outside the business. */
  source?: { type: string; id: number | null } | null
  /** Absent when the money leaves the business; "external" with a user's id is that user's register. */
  destination?: { type: string; id: number | null } | null
  referenceCode?: string | null
}

/** Adds rows to the ledger of the business's money, in order, and answers their ids. */
export async function writeFinancialMovements(
  tx: Tx,
  movements: FinancialMovementParams[],
  actor: Actor,
): Promise<number[]> {
  const rows = await tx
    .insertInto("financial_movements")
    .values(
      movements.map((movement) => ({
        amount: roundMoney(movement.amount),
        movement_type: movement.movementType,
        concept: movement.concept,
        description: movement.description,
        source_type: movement.source?.type ?? null,
        source_id: movement.source?.id ?? null,
        destination_type: movement.destination?.type ?? null,
        destination_id: movement.destination?.id ?? null,
        reference_code: movement.referenceCode ?? null,
        ...stampOf(actor),
      })),
    )
    .returning("id")
    .execute()
  return rows.map((row) => row.id)
}

export const writeFinancialMovement = async (
  tx: Tx,
  movement: FinancialMovementParams,
  actor: Actor,
): Promise<number> => (await writeFinancialMovements(tx, [movement], actor))[0]!
