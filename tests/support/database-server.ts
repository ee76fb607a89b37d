import { spawn } from "node:child_process"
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
  const server = await startServer({
    folder,
    settings: ["fsync=off", "full_page_writes=off", "max_connections=300"],
  })
  const endWithThisProcess = watch(folder, server.pid)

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
  project.provide("databaseServer", address)
  return endWithThisProcess
}

/** Ends the server and removes its folder when this process ends, however it ends: the pipe closes then. */
function watch(folder: string, pid: number) {
  const script =
    'cat; kill -QUIT "$1"; while [ -e "$2/data/postmaster.pid" ]; do sleep 0.02; done; rm -rf "$2"'
  const watcher = spawn("sh", ["-c", script, "sh", String(pid), folder], {
    stdio: ["pipe", "ignore", "ignore"],
    detached: true,
  })
  return () =>
    new Promise<void>((resolve) => {
      watcher.on("exit", () => resolve())
      watcher.stdin.end()
    })
}
