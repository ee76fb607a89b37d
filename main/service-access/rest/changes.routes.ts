import { getDataSource } from "../../database/data-source.ts"
import { resource } from "./resource.ts"

/**
 * Whether the change with this key is done. It asks by claiming the key itself, and gives it back: that waits for a
 * change that is still under way, which no read would see.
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

/** For a caller that never heard what became of its change, and must not begin another on top of it. */
export const changes = resource("/changes", {
  "GET /:key": { access: "signed-in", run: async ({ params }) => ({ done: await isDone(params.key!) }) },
})
