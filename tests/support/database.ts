import { randomUUID } from "node:crypto"
import { sql } from "kysely"
import { Client } from "pg"
import { afterAll, beforeAll, expect, inject, vi } from "vitest"
import { closeDataSource, getDataSource } from "../../main/database/data-source.ts"
import { PATIENCE_MS } from "./patience.ts"

/**
 * Gives the calling test file a database of its own, through DATABASE_URL and the data source.
 * It holds the current schema and the essential seeds, or nothing at all with `{ empty: true }`.
 */
export function useTestDatabase({ empty = false } = {}): void {
  const address = useOtherDatabase({ empty })
  beforeAll(() => {
    process.env.DATABASE_URL = address
    getDataSource()
  })
  afterAll(() => closeDataSource())
}

/** One more database for the calling test file, such as a second installation's. Answers its address. */
export function useOtherDatabase({ empty = false } = {}): string {
  const server = inject("databaseServer")
  const name = `test_${randomUUID().replaceAll("-", "")}`
  beforeAll(() =>
    onServer(`create database ${name} template ${empty ? "template0" : "migrated"} strategy file_copy`),
  )
  afterAll(() => onServer(`drop database ${name} with (force)`))
  return `${server}/${name}`

  async function onServer(statement: string) {
    const client = new Client({ connectionString: `${server}/postgres` })
    await client.connect()
    await client.query(statement).finally(() => client.end())
  }
}

/** Until so many transactions wait for a lock. */
export const untilBlocked = (count: number) =>
  vi.waitFor(async () => {
    const { rows } = await sql`
      select from pg_stat_activity where datname = current_database() and wait_event_type = 'Lock'`.execute(
      getDataSource(),
    )
    expect(rows).toHaveLength(count)
  }, PATIENCE_MS)

/** A deadlock is tried again and shows in no reply. The database counts it when its connection ends. */
export async function countDeadlocks(): Promise<number> {
  await closeDataSource()
  const { rows } = await sql<{ deadlocks: number }>`
    select deadlocks from pg_stat_database where datname = current_database()`.execute(getDataSource())
  return rows[0]!.deadlocks
}
