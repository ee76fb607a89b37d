import { createHash } from "node:crypto"
import type { Request } from "express"
import { sql } from "kysely"
import { BusinessError } from "../../../common/business-error.ts"
import { DUPLICATE_OPERATION, REPEAT_REFUSED } from "../../../common/refusal-codes.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { withClaim } from "../../database/request-claim.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUserOrNull } from "../../identity/acting-user.ts"
import { FileReply } from "./file-reply.ts"
import { isLong } from "./streamed-replies.ts"

/** On the answer to a repeat. */
export const REPEAT_HEADER = "Idempotency-Replayed"

/** No caller repeats a change later than this. */
const REMEMBERED_MS = 10 * 60_000
/** In characters. Longer answers are not kept: a thousand of them would fill the memory. */
const LONGEST_KEPT = 100_000
const PRUNED_EVERY_MS = 24 * 60 * 60_000

/** The key by which a caller names one change, however often its request arrives. */
export const keyOf = (request: Request): string | undefined =>
  /^"?([\w-]{8,64})"?$/.exec(request.get("Idempotency-Key") ?? "")?.[1]

/** Who asks for what. */
const contentOf = ({ method, originalUrl, body }: Request) =>
  createHash("sha256")
    .update(JSON.stringify([getCurrentUserOrNull()?.user_id, method, originalUrl, body]))
    .digest("base64")

function assertSame(one: string, other: string) {
  if (one !== other)
    throw new BusinessError("Esta solicitud repite la clave de otra distinta.", { status: 422 })
}

const repeatRefusal = () => new BusinessError(REPEAT_REFUSED, { code: DUPLICATE_OPERATION, status: 409 })

/** Does the work unless the database knows that it is done. The key is stored with what the work stores. */
async function carryOut(key: string, content: string, work: () => Promise<unknown>) {
  const earlier = await getDataSource()
    .selectFrom("request_keys")
    .select("content")
    .where("key", "=", key)
    .executeTakeFirst()
  if (earlier) {
    assertSame(earlier.content, content)
    throw repeatRefusal()
  }
  let isClaimed = false
  const claim = async (tx: Tx) => {
    const claimed = await tx
      .insertInto("request_keys")
      .values({ key, content })
      .onConflict((conflict) => conflict.doNothing())
      .returning("key")
      .executeTakeFirst()
    // An earlier request has done the work meanwhile: its server was killed, but the database went on.
    if (!claimed) throw repeatRefusal()
    isClaimed = true
  }
  return withClaim(claim, async () => {
    const payload = await work()
    if (!isClaimed) await inTransaction(async () => {})
    return payload
  })
}

const isKept = (payload: unknown) =>
  !(payload instanceof FileReply || isLong(payload)) && (JSON.stringify(payload) ?? "").length <= LONGEST_KEPT

const pruneKeys = () =>
  getDataSource()
    .deleteFrom("request_keys")
    .where("created_at", "<", sql<Date>`now() - interval '1 day'`)
    .execute()

interface Change {
  content: string
  /** Absent once it was too long to keep: a repeat then learns only that the work is done. */
  answer?: Promise<unknown>
  since: number
}

let forgottenAt = Number.NEGATIVE_INFINITY

/** A restore takes back what was done before it: a repeat of that is done again. */
export const forgetChanges = () => {
  forgottenAt = performance.now()
}

/**
 * Does each change once, however often its request arrives: a repeat gets the first one's answer, also while
 * that one is still running. What was refused or rolled back may be tried again.
 */
export function createDoOnce() {
  // Oldest first.
  const changes = new Map<string, Change>()
  let prunedAt = Number.NEGATIVE_INFINITY
  const forgetOld = () => {
    const limit = Math.max(forgottenAt, performance.now() - REMEMBERED_MS)
    for (const [key, { since }] of changes) {
      if (since > limit) return
      changes.delete(key)
    }
  }

  return async (key: string, request: Request, work: () => Promise<unknown>) => {
    forgetOld()
    if (performance.now() - prunedAt > PRUNED_EVERY_MS) {
      prunedAt = performance.now()
      await pruneKeys()
    }
    const content = contentOf(request)
    const first = changes.get(key)
    if (first) {
      assertSame(first.content, content)
      if (!first.answer) throw repeatRefusal()
      return { payload: await first.answer, isRepeat: true }
    }
    const change: Change = { content, since: performance.now(), answer: carryOut(key, content, work) }
    changes.set(key, change)
    try {
      const payload = await change.answer
      if (!isKept(payload)) change.answer = undefined
      return { payload, isRepeat: false }
    } catch (error) {
      changes.delete(key)
      throw error
    }
  }
}
