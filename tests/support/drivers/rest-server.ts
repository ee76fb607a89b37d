import { mkdtempSync } from "node:fs"
import type { AddressInfo } from "node:net"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { afterAll } from "vitest"
import { type AccessTokenClaims, generateToken } from "../../../main/identity/tokens.ts"
import { createApp } from "../../../main/service-access/rest/application.ts"
import type { Resource } from "../../../main/service-access/rest/resource.ts"
import { MOUNT_TABLE } from "../../../main/shell/server/mount-table.ts"

interface Call {
  /** Who calls; nobody when absent. */
  as?: AccessTokenClaims
  body?: unknown
  headers?: Record<string, string>
}

// The tokens' secret is made at first use: in a folder of this run, not in that of the person who runs it.
process.env.TENDALIX_DATA_FOLDER ??= mkdtempSync(join(tmpdir(), "tendalix-test-"))

export const OWNER: AccessTokenClaims = { user_id: 1, name: "Ana", lastname: "Ruiz", type: "owner" }

/**
 * The REST server with the given resources (all by default) on a free port until the file's tests end. Answers a
 * function that sends real requests: `await call("POST /banks", { as: OWNER, body: { name: "Caja Social" } })`.
 */
export async function startRestServer(resources: readonly Resource[] = MOUNT_TABLE) {
  const server = createApp(resources).listen(0, "127.0.0.1")
  await new Promise((resolve) => server.once("listening", resolve))
  afterAll(() => new Promise((resolve) => server.close(resolve)))
  const { port } = server.address() as AddressInfo

  const call = async (signature: `${string} /${string}`, { as, body, headers }: Call = {}) => {
    const [method, path] = signature.split(" ") as [string, string]
    const response = await fetch(`http://127.0.0.1:${port}${path}`, {
      method,
      headers: {
        ...(as && { authorization: `Bearer ${await generateToken(as)}` }),
        ...(body !== undefined && { "content-type": "application/json" }),
        ...headers,
      },
      body:
        typeof body === "string" || body instanceof Uint8Array ? (body as BodyInit) : JSON.stringify(body),
    })
    const text = await response.text()
    // Replies differ by route; a test states the shape it expects.
    // biome-ignore lint/suspicious/noExplicitAny: see above
    const reply: any = text.startsWith("{") ? JSON.parse(text) : text
    return { status: response.status, reply, headers: response.headers }
  }
  return Object.assign(call, { url: `http://127.0.0.1:${port}` })
}

/** "400 El monto debe ser mayor a cero": a refusal's status and text, to compare both at once. */
export const refusalOf = ({ status, reply }: { status: number; reply: { error?: string } }): string =>
  `${status} ${reply.error}`
