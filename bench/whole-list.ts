import { once } from "node:events"
import { mkdtempSync, rmSync } from "node:fs"
import type { AddressInfo } from "node:net"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { mock } from "node:test"
import { sql } from "kysely"
import { getDataSource } from "../main/database/data-source.ts"
import type { CurrentUser } from "../main/identity/acting-user.ts"
import { generateToken } from "../main/identity/tokens.ts"
import { createApp } from "../main/service-access/rest/application.ts"
import { MOUNT_TABLE } from "../main/shell/server/mount-table.ts"
import { timeByTurns } from "./by-turns.ts"

// The tokens' secret is made at first use, in the data folder.
const folder = mkdtempSync(join(tmpdir(), "tendalix-bench-"))
process.env.TENDALIX_DATA_FOLDER = folder
process.on("exit", () => rmSync(folder, { recursive: true, force: true }))

/** An answer that has no paging, from the request to its last byte, beside the bare reading of what it is made of. */
export async function timeWholeList(path: string, user: CurrentUser, bareReads: string[], runs: number) {
  const headers = { authorization: `Bearer ${await generateToken(user)}` }
  const server = createApp(MOUNT_TABLE).listen(0, "127.0.0.1")
  await once(server, "listening")
  async function ask() {
    const reply = await fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`, {
      headers,
    })
    if (!reply.ok) throw new Error(`${path}: ${await reply.text()}`)
    await reply.arrayBuffer()
  }
  async function readBare() {
    for (const statement of bareReads) await sql.raw(statement).execute(getDataSource())
  }
  // The server writes a line for each request.
  const log = mock.method(console, "log", () => {})
  const times = await timeByTurns(runs, ask, readBare)
  log.mock.restore()
  server.close()
  return times
}
