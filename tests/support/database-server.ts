import type { TestProject } from "vitest/node"
import { startTemporaryServer } from "./temporary-server.ts"

declare module "vitest" {
  interface ProvidedContext {
    /** Address of the run's server; its path names no database. */
    databaseServer: string
  }
}

/** One server for the whole run, with the template that every test file copies. */
export default async function startDatabaseServer(project: TestProject) {
  const { address, stop } = await startTemporaryServer()
  project.provide("databaseServer", address)
  return stop
}
