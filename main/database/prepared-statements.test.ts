import { sql } from "kysely"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../tests/support/database.ts"
import { getDataSource, type Tx } from "./data-source.ts"
import { inPreparedTransaction, inTransaction } from "./transaction.ts"

useTestDatabase()

// One query after the other: the pool hands out the same connection each time.
const read = (tx: Tx) => tx.selectFrom("ticket_settings").selectAll().where("id", "=", 1).executeTakeFirst()
const session = async () =>
  (
    await sql`select (select count(*) from pg_prepared_statements) as prepared, current_setting('plan_cache_mode') as plans`.execute(
      getDataSource(),
    )
  ).rows[0]

test("only work that asks for it is prepared, once, and reports are planned as before", async () => {
  await inTransaction(read)
  expect(await session()).toEqual({ prepared: 0, plans: "auto" })
  await inPreparedTransaction(read)
  await inPreparedTransaction(read)
  expect(await session()).toEqual({ prepared: 1, plans: "auto" })
})

test("a table that changes under a prepared statement stops no sale", async () => {
  await inPreparedTransaction(read)
  await sql`alter table ticket_settings add column restored int`.execute(getDataSource())
  expect(await inPreparedTransaction(read)).toHaveProperty("restored")
})

test("a lone select is prepared even without values; several statements in one text are not", async () => {
  const before = (await session()) as { prepared: number }
  await inPreparedTransaction(async (tx) => {
    await sql`select count(*) from ticket_settings`.execute(tx)
    await sql`select 1; select 2`.execute(tx)
  })
  expect(await session()).toMatchObject({ prepared: before.prepared + 1 })
})
