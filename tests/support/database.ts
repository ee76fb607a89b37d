import { randomUUID } from "node:crypto"
import { Client } from "pg"
import { afterAll, beforeAll, inject } from "vitest"
import { closeDataSource, getDataSource } from "../../main/database/data-source.ts"

/**
 * Gives the calling test file a database of its own, through DATABASE_URL and the data source.
 * It holds the current schema and the essential seeds, or nothing at all with `{ empty: true }`.
 */
export function useTestDatabase({ empty = false } = {}): void {
  const server = inject("databaseServer")
  const name = `test_${randomUUID().replaceAll("-", "")}`

  beforeAll(async () => {
    await onServer(`create database ${name} template ${empty ? "template0" : "migrated"} strategy file_copy`)
    process.env.DATABASE_URL = `${server}/${name}`
    getDataSource()
  })

  afterAll(async () => {
    await closeDataSource()
    await onServer(`drop database ${name} with (force)`)
  })

  async function onServer(statement: string) {
    const client = new Client({ connectionString: `${server}/postgres` })
    await client.connect()
    await client.query(statement).finally(() => client.end())
  }
}
