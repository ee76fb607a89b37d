import { BusinessError } from "../../common/business-error.ts"
import type { IdempotencyOperationType } from "../../common/enumerations.ts"
import { ALREADY_PROCESSED, DUPLICATE_OPERATION } from "../../common/refusal-codes.ts"
import { getCurrentUserOrNull } from "../access/acting-user.ts"
import type { Tx } from "./data-source.ts"

/** The operation was done by an earlier request with the same key; its result travels along. */
export class DuplicateOperationError extends BusinessError {
  readonly previousResult: unknown

  constructor(previousResult: unknown) {
    super(ALREADY_PROCESSED, { code: DUPLICATE_OPERATION })
    this.previousResult = previousResult
  }
}

export interface Claim {
  /** 0 for an operation that came without a key and is therefore not protected. */
  id: number
  claimed: boolean
}

/**
 * The first step of every transaction that moves money or stock. A second request with the key waits here
 * until the first has ended, then learns its result; when the first failed, it runs instead.
 */
export async function claimIdempotencyKey(
  tx: Tx,
  key: string | null | undefined,
  operationType: IdempotencyOperationType,
  createdById = getCurrentUserOrNull()?.user_id ?? null,
): Promise<Claim> {
  if (!key) return { id: 0, claimed: false }
  const row = await tx
    .insertInto("operation_idempotency_keys")
    .values({ key, operation_type: operationType, created_by_id: createdById })
    .onConflict((conflict) => conflict.column("key").doNothing())
    .returning("id")
    .executeTakeFirst()
  if (row) return { id: row.id, claimed: true }
  const first = await tx
    .selectFrom("operation_idempotency_keys")
    .select("result")
    .where("key", "=", key)
    .executeTakeFirst()
  throw new DuplicateOperationError(first?.result ?? null)
}

/** The last step of that transaction: what a repeat will be told. */
export async function attachIdempotencyResult(
  tx: Tx,
  claim: Claim,
  reference: { type: "sale_invoice" | "credit_note" | "purchase"; id: number },
  result: unknown,
): Promise<void> {
  if (!claim.claimed) return
  await tx
    .updateTable("operation_idempotency_keys")
    .set({ reference_type: reference.type, reference_id: reference.id, result: JSON.stringify(result) })
    .where("id", "=", claim.id)
    .execute()
}
