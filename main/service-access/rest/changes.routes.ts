import { getDataSource } from "../../database/data-source.ts"
import { resource } from "./resource.ts"

/**
 * Whether the change with this key is done. It inserts the key, as the change itself does, and rolls back. If the change
 * is still running, the insert waits until it has ended; a plain read would answer "no" too early.
 */
async function isDone(key: string): Promise<boolean> {
  const tx = await getDataSource().startTransaction().execute()
  try {
    const free = await tx
      .insertInto("request_keys")
      .values({ key, content: "" })
      .onConflict((conflict) => conflict.doNothing())
      .returning("key")
      .executeTakeFirst()
    // A sale or a purchase carries its key in its body, and is claimed there.
    const freeOperation = await tx
      .insertInto("operation_idempotency_keys")
      .values({ key, operation_type: "ORDER_CREATE" })
      .onConflict((conflict) => conflict.doNothing())
      .returning("key")
      .executeTakeFirst()
    return !(free && freeOperation)
  } finally {
    await tx.rollback().execute()
  }
}

/** For a caller whose change got no answer, and who must know whether it is done before sending another. */
export const changes = resource("/changes", {
  "GET /:key": { access: "signed-in", run: async ({ params }) => ({ done: await isDone(params.key!) }) },
})
