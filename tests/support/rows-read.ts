import { sql } from "kysely"
import type { Tx } from "../../main/database/data-source.ts"
import { inTransaction } from "../../main/database/transaction.ts"

/** How many rows the work read from tables and through indexes, whatever it answered. */
export async function rowsRead(work: (tx: Tx) => Promise<unknown>): Promise<number> {
  const count = async (tx: Tx) => {
    const { rows } = await sql<{ read: number }>`
      select sum(seq_tup_read + coalesce(idx_tup_fetch, 0)) as read from pg_stat_xact_user_tables`.execute(tx)
    return rows[0]!.read
  }
  return inTransaction(async (tx) => {
    const before = await count(tx)
    await work(tx)
    return (await count(tx)) - before
  })
}
