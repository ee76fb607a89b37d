import { mkdtemp } from "node:fs/promises"
import { tmpdir } from "node:os"
import path from "node:path"
import { Client } from "pg"
import type { TestProject } from "vitest/node"
import { closeDataSource, openDataSource } from "../../main/database/data-source.ts"
import { applySeeds } from "../../main/database/essential-seeds.ts"
import { applyMigrations } from "../../main/database/migrator.ts"
import { startServer } from "../../platform/bundled-postgres/server.ts"

declare module "vitest" {
  interface ProvidedContext {
    /** Address of the run's server; its path names no database. */
    databaseServer: string
  }
}

/** One server for the whole run, with the template that every test file copies. */
export default async function startDatabaseServer(project: TestProject) {
  const folder = await mkdtemp(path.join(tmpdir(), "tendalix-tests-"))
  const server = await startServer(folder, { temporary: true })

  const admin = new Client({
    host: server.socketFolder,
    port: server.port,
    user: server.administrator,
    database: "postgres",
  })
  await admin.connect()
  await admin.query("create role tendalix login createdb password 'tendalix'")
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
  project.provide("databaseServer", address)
  return server.stop
}
