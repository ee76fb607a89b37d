import type { Expression } from "kysely"
import { BusinessError } from "../../common/business-error.ts"
import type { IdempotencyOperationType } from "../../common/enumerations.ts"
import { DUPLICATE_OPERATION, REPEAT_REFUSED } from "../../common/refusal-codes.ts"
import { compiledOnce, type Slots } from "../database/compiled-once.ts"
import type { Tx } from "../database/data-source.ts"
import { getCurrentUserOrNull } from "../identity/acting-user.ts"

/** The key that a request carries in its body. */
export function operationIdOf(body: unknown): string | undefined {
  const key = (body as { client_operation_id?: unknown } | null | undefined)?.client_operation_id
  return typeof key === "string" && key.trim() ? key : undefined
}

/** The operation was done by an earlier request with the same key; its result travels along. */
export class DuplicateOperationError extends BusinessError {
  readonly previousResult: unknown

  constructor(previousResult: unknown) {
    super(REPEAT_REFUSED, { code: DUPLICATE_OPERATION })
    this.previousResult = previousResult
  }
}

export interface Claim {
  /** 0 for an operation that came without a key and is therefore not protected. */
  id: number
  claimed: boolean
}

type NewKey = { key: string; operation_type: IdempotencyOperationType; created_by_id: number | null }

const insertKey = compiledOnce((tx, row: Slots<NewKey>) =>
  tx
    .insertInto("operation_idempotency_keys")
    .values(row)
    .onConflict((conflict) => conflict.column("key").doNothing())
    .returning("id"),
)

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
  const [row] = await insertKey(tx, { key, operation_type: operationType, created_by_id: createdById })
  if (row) return { id: row.id, claimed: true }
  const first = await tx
    .selectFrom("operation_idempotency_keys")
    .select("result")
    .where("key", "=", key)
    .executeTakeFirst()
  throw new DuplicateOperationError(first?.result ?? null)
}

interface Reference {
  type: "sale_invoice" | "credit_note" | "purchase"
  id: number | Expression<number>
}

/** The statement behind `attachIdempotencyResult`, for a caller that sends it along with its own. */
export const storeResult = (
  tx: Tx,
  claimId: number | Expression<number>,
  { type, id }: Reference,
  json: string | Expression<string>,
) =>
  tx
    .updateTable("operation_idempotency_keys")
    .set({ reference_type: type, reference_id: id, result: json })
    .where("id", "=", claimId)

/** The last step of that transaction: what a repeat will be told. */
export async function attachIdempotencyResult(
  tx: Tx,
  claim: Claim,
  reference: Reference,
  result: unknown,
): Promise<void> {
  if (claim.claimed) await storeResult(tx, claim.id, reference, JSON.stringify(result)).execute()
}
