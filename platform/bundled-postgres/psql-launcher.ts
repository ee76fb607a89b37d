import { chmodSync, mkdirSync } from "node:fs"
import path from "node:path"
import { writePrivateFile } from "../storage/atomic-file.ts"
import type { BundledServer } from "./server.ts"
import { shellQuote } from "./shell-quote.ts"

/** Puts a `psql` into the folder that reaches this server as a native one reaches its own; answers its path. */
export function writePsqlLauncher(folder: string, server: BundledServer): string {
  const launcher = path.join(folder, "psql")
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  writePrivateFile(
    launcher,
    `#!/bin/sh
[ "$1" = --version ] && exec echo 'psql (PostgreSQL) ${server.versionMajor}'
export PGHOST=${shellQuote(server.socketFolder)} PGPORT=${server.port} PGUSER=${shellQuote(server.administrator)} PGSSLMODE=disable
exec ${shellQuote(process.execPath)} ${shellQuote(path.join(import.meta.dirname, "psql.ts"))} "$@"
`,
  )
  chmodSync(launcher, 0o700)
  return launcher
}
