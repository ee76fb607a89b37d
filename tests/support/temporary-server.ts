import { mkdtemp } from "node:fs/promises"
import { tmpdir } from "node:os"
import path from "node:path"
import { Client } from "pg"
import { closeDataSource, openDataSource } from "../../main/database/data-source.ts"
import { applySeeds } from "../../main/database/essential-seeds.ts"
import { applyMigrations } from "../../main/database/migrator.ts"
import { startServer } from "../../platform/bundled-postgres/server.ts"

/** A PostgreSQL that leaves nothing behind. Its database "migrated" has the current schema and the seeds. */
export async function startTemporaryServer() {
  const folder = await mkdtemp(path.join(tmpdir(), "tendalix-tests-"))
  const server = await startServer(folder, { temporary: true })

  const admin = new Client({
    host: server.socketFolder,
    port: server.port,
    user: server.administrator,
    database: "postgres",
  })
  await admin.connect()
  // Dropping a test's database must be able to end an autovacuum that happens to be at work in it.
  await admin.query("create role tendalix login createdb password 'tendalix' in role pg_signal_backend")
  await admin.query("create database migrated owner tendalix")
  await admin.end()

  const address = `postgresql://tendalix:tendalix@127.0.0.1:${server.port}`
  process.env.DATABASE_URL = `${address}/migrated`
  await openDataSource()
  await applyMigrations()
  await applySeeds()
  await closeDataSource()
  // Nobody may open the template while it is copied.
  delete process.env.DATABASE_URL
  return { address, stop: server.stop }
}
