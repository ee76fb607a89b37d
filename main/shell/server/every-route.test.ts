import { beforeAll, expect, test } from "vitest"
import { fillShop } from "../../../bench/shop/fill-shop.ts"
import { fingerprintShop } from "../../../tests/support/archives.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { VALID_REQUESTS } from "../../../tests/support/fixtures/valid-requests.ts"
import type { CurrentUser } from "../../identity/acting-user.ts"

// Whoever may call everything sends every route what no screen would.

useTestDatabase()
const call = await startRestServer()
let owner: CurrentUser
beforeAll(async () => {
  owner = (await fillShop({ products: 10, customers: 5, tickets: 20, today: 5 })).owner
})

const IDS = ["0", "-1", "abc", "1.5", "99999999999999999999", "%00", "1'"]
const VALUES: unknown[] = [
  ...[null, "", "\0", "'; drop table users; --", "x".repeat(70_000), "2026-02-30", true],
  ...[[], {}, { toString: null }, ["a", -1], -1, 0, 0.1, 1e12, 1e308, 2 ** 53 + 2],
]

/** The request with this value in the place of each of its parts, one after the other. */
function* spoil(part: unknown, by: unknown): Generator<unknown> {
  yield by
  if (typeof part !== "object" || part === null) return
  for (const [name, inner] of Object.entries(part)) {
    for (const wrong of spoil(inner, by)) {
      yield Array.isArray(part) ? part.with(Number(name), wrong) : { ...part, [name]: wrong }
    }
  }
}

const queryOf = (fields: unknown) =>
  Object.entries(fields ?? {})
    .map(([name, value]) =>
      typeof value === "object" && value
        ? `${name}[a]=1&${name}[b][c]=2`
        : `${name}=${encodeURIComponent(String(value).slice(0, 5000))}`,
    )
    .join("&")

/** Some refusals have the status 500, as those have who wait for their text: of money that is not there, above all. */
const OF_THE_BUSINESS = /^(Saldo insuficiente|No se encontró |\S+( \S+)? no encontrad[oa]$|\w+ debe ser )/

interface Sent {
  path: string
  body?: unknown
}

/** Gives those that were refused, and fails for one that was answered like a fault of the server's own. */
async function send(method: string, requests: Sent[]): Promise<Sent[]> {
  const refused: Sent[] = []
  const faults: string[] = []
  const waiting = requests.values()
  const sendOn = async () => {
    for (const request of waiting) {
      const { path, body } = request
      const { status, reply } = await call(`${method} ${path}` as "GET /", { as: owner, body })
      if (status >= 400) refused.push(request)
      if (status >= 500 && !OF_THE_BUSINESS.test(reply.error)) {
        faults.push(`${status} ${reply.error}: ${path.slice(0, 100)} ${JSON.stringify(body)?.slice(0, 200)}`)
      }
    }
  }
  await Promise.all(Array.from({ length: 8 }, sendOn))
  expect(faults).toEqual([])
  return refused
}

test.each(Object.entries(VALID_REQUESTS))(
  "%s answers nonsense with a refusal that stores nothing",
  async (signature, valid) => {
    const [method, route] = signature.split(" ") as [string, string]
    const isRead = method === "GET"
    const path = route.replace(":type", "INACTIVE_CUSTOMER").replace(/:\w+/g, "1")
    const refused = await send(method, [
      ...(route === path ? [] : IDS).map((id) => ({
        path: route.replace(/:\w+/g, id),
        body: isRead ? undefined : valid,
      })),
      ...VALUES.flatMap((value) => [...spoil(valid, value)]).map((wrong) =>
        isRead ? { path: `${path}?${queryOf(wrong)}` } : { path, body: wrong },
      ),
    ])
    if (isRead) return
    // Some of the others were good enough to be stored: these are sent once more, by themselves.
    const before = await fingerprintShop()
    const again = await send(method, refused)
    if (again.length === refused.length) expect(await fingerprintShop()).toEqual(before)
  },
)
