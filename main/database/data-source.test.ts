import { mkdtempSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { sql } from "kysely"
import { expect, test, vi } from "vitest"
import { useTestDatabase } from "../../tests/support/database.ts"
import { closeDataSource, getDataSource, openDataSource } from "./data-source.ts"
import { isDatabaseLost } from "./lost-database.ts"
import { inTransaction } from "./transaction.ts"

useTestDatabase()

test("the open data source stays until the address changes", async () => {
  const first = await openDataSource()
  expect(await openDataSource()).toBe(first)
  vi.stubEnv("DATABASE_URL", `${process.env.DATABASE_URL}?application_name=other`)
  const second = await openDataSource()
  expect(second).not.toBe(first)
  expect(getDataSource()).toBe(second)
  await expect(first.selectFrom("users").selectAll().execute()).rejects.toThrow()
  vi.unstubAllEnvs()
})

test("a connection that fails tells why, and the next address is tried", async () => {
  vi.stubEnv("DATABASE_URL", process.env.DATABASE_URL!.replace("tendalix:tendalix", "tendalix:wrong"))
  await expect(openDataSource()).rejects.toThrow("password authentication failed")
  vi.unstubAllEnvs()
  await openDataSource()
})

test("a connection that is cut in the middle of a transaction fails that transaction alone", async () => {
  const cut = inTransaction((tx) => sql`select pg_terminate_backend(pg_backend_pid())`.execute(tx))
  await expect(cut).rejects.toSatisfy(isDatabaseLost)
  await openDataSource()
})

test("without an address the message says what to do, as far as the data folder is known", async () => {
  await closeDataSource()
  vi.stubEnv("DATABASE_URL", "")
  const dataFolder = mkdtempSync(join(tmpdir(), "tendalix-test-"))
  vi.stubEnv("TENDALIX_DATA_FOLDER", dataFolder)
  await expect(openDataSource()).rejects.toThrow(`O crea manualmente el archivo:\n${dataFolder}/.env\n`)
  vi.stubEnv("TENDALIX_DATA_FOLDER", "/dev/null/tienda")
  await expect(openDataSource()).rejects.toThrow(/^DATABASE_URL no está configurado$/)
  vi.unstubAllEnvs()
})
