/*
 * Starts one REST server with a small table of invented routes and checks what a caller gets back:
 * status, envelope and headers. The routes return plain values, echoes, long lists or thrown
 * errors, so a test picks an outcome by its path. Several expectations also pin the order of steps
 * in createApp: preflight, token, body, maintenance, then the route. The tests share this server
 * and the state behind it, the restore flag and the stored token, so a test that changes either
 * must have it put back.
 */
import { setTimeout as pause } from "node:timers/promises"
import { decodeJwt, SignJWT } from "jose"
import { afterEach, describe, expect, onTestFinished, test, vi } from "vitest"
import { BusinessError, conflict, invalidInput, operationFailed } from "../../../common/business-error.ts"
import { OWNER, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { holdEverything, setRestoreInProgress } from "../../database/restore-flag.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { getToken, removeToken, setToken } from "../../identity/stored-session.ts"
import { getJwtSecret, readUserFromToken } from "../../identity/tokens.ts"
import { health } from "./health.routes.ts"
import { resource, WithWarnings } from "./resource.ts"

/**
 * Makes a handler that throws when the route runs. The error itself is built once, with the table,
 * so repeated calls throw the same object.
 */
const fail = (error: unknown) => () => {
  throw error
}

/**
 * The comma, brackets, ñ and emoji stand inside a text, where a reply put together from pieces
 * could split or mistake them.
 */
const rowsOf = (count: number) => Array.from({ length: count }, (_, id) => ({ id, name: "Ñame [1], 😀" }))
/**
 * JSON drops a field that is undefined, and toEqual treats a missing field and an undefined one
 * alike, so this same object serves as the expected reply.
 */
const reportOf = (count: number) => ({
  day: "2025-03-10",
  left: undefined,
  rows: rowsOf(count),
  total: count,
})

/**
 * Express takes the first registered route that matches, so GET /:id is declared after the fixed
 * names, which it would match too. The resource at the root comes last for the same reason.
 */
const call = await startRestServer([
  health,
  resource("/things", {
    "GET /": { access: "signed-in", run: ({ query }) => query },
    "POST /who": {
      access: "signed-in",
      // The random wait lets parallel requests overtake one another before the user is read; a
      // user held in one shared variable would have been replaced by then.
      run: async () => {
        await pause(Math.random() * 10)
        return getCurrentUser().full_name
      },
    },
    "GET /nothing": { access: "signed-in", run: () => undefined },
    "GET /warned": { access: "signed-in", run: () => new WithWarnings(7, { late: true }) },
    "GET /many": { access: "signed-in", run: ({ query }) => rowsOf(Number(query.count)) },
    "GET /report": { access: "signed-in", run: () => reportOf(2001) },
    "GET /refused": { access: "signed-in", run: fail(conflict("Ya existe", "DUPLICATE")) },
    "GET /invalid": { access: "signed-in", run: fail(invalidInput("Falta el nombre")) },
    "GET /rule": { access: "signed-in", run: fail(new BusinessError("No hay existencias")) },
    "GET /short": { access: "signed-in", run: fail(operationFailed("Saldo insuficiente")) },
    "GET /broken": { access: "signed-in", run: fail(new Error("disco lleno")) },
    "GET /endless": {
      access: "signed-in",
      run: fail(Object.assign(new Error("value out of range"), { code: "22003" })),
    },
    "GET /full": {
      access: "signed-in",
      run: fail(Object.assign(new Error("could not extend file"), { code: "53100" })),
    },
    "GET /mute": { access: "signed-in", run: fail(new Error()) },
    "POST /": { access: "signed-in", status: 201, run: ({ body }) => body },
    "GET /:id": { access: "signed-in", run: ({ params }) => params.id },
  }),
  resource("/", { "GET /:id/history": { access: "signed-in", run: ({ params }) => params.id } }),
])
// The flag outlives a test. Left on, it would turn the signed-in calls of later tests into 503.
afterEach(() => setRestoreInProgress(false))

const UNAUTHORIZED = { status: 401, reply: { success: false, error: "No autorizado" } }

test("answers a preflight to any path without a token", async () => {
  const { status, headers } = await call("OPTIONS /things")
  expect(status).toBe(200)
  expect(headers.get("access-control-allow-origin")).toBe("*")
  expect(headers.get("access-control-allow-headers")).toContain("Authorization")
  expect(headers.get("access-control-allow-methods")).toContain("PATCH")
})

test("tells who it is to whoever looks for a server", async () => {
  const { status, reply } = await call("GET /health?from=till")
  expect(status).toBe(200)
  expect(reply).toMatchObject({ success: true, payload: { status: "ok", platform: process.platform } })
})

describe("the token", () => {
  // Signs with the server's own secret unless given another, so a case can spoil one thing at a
  // time: the claims, the expiry or the signature.
  const sign = (claims: object, expiry: string, secret = getJwtSecret()) =>
    new SignJWT({ ...claims }).setProtectedHeader({ alg: "HS256" }).setExpirationTime(expiry).sign(secret)

  // The headers are functions because signing is asynchronous. A good signature is not enough: the
  // token with only a type in it is refused like the others.
  test.each([
    ["is missing", () => undefined],
    ["has another scheme", () => "Basic YW5hOnNlY3JldA=="],
    ["has no scheme", () => sign(OWNER, "1h")],
    ["has expired", async () => `Bearer ${await sign(OWNER, "-1s")}`],
    ["is signed by somebody else", async () => `Bearer ${await sign(OWNER, "1h", Buffer.alloc(32, 7))}`],
    ["names nobody", async () => `Bearer ${await sign({ type: "owner" }, "1h")}`],
    ["is no token", () => "Bearer hola"],
  ])("is refused when it %s", async (_case, header) => {
    // Without a value the header is left out altogether, which is not the same as sending it
    // empty.
    const authorization = await header()
    expect(await call("GET /things", { headers: authorization ? { authorization } : {} })).toMatchObject(
      UNAUTHORIZED,
    )
  })

  test("is renewed for who is at work in its last hours, and for nobody else", async () => {
    const renewedBy = async (signature: "GET /things" | "POST /things", token: string) => {
      const { headers } = await call(signature, { headers: { authorization: `Bearer ${token}` } })
      return headers.get("Renewed-Token")
    }
    // These two lie on either side of the renewal limit: 2 hours left is late enough, 4 hours is
    // not.
    const [late, early] = [await sign({ ...OWNER, jti: "una" }, "2h"), await sign(OWNER, "4h")]
    // Each call lacks one condition: the first only reads, though its token is late; the second
    // changes something, but its token has hours to spare.
    expect([await renewedBy("GET /things", late), await renewedBy("POST /things", early)]).toEqual([
      null,
      null,
    ])
    const renewed = await renewedBy("POST /things", late)
    expect(await readUserFromToken(renewed!)).toEqual(await readUserFromToken(late))
    // Outlasting the 4-hour token shows that the new one has a fresh term and did not inherit the
    // 2 hours of the old.
    expect(decodeJwt(renewed!).exp).toBeGreaterThan(decodeJwt(early).exp!)

    // The server's own windows take their token from this machine.
    setToken(late)
    // Registered before the assertions, so the token is removed even when one of them fails.
    onTestFinished(removeToken)
    // No header this time: the new token replaces the stored one instead, as the next line checks.
    expect(await renewedBy("POST /things", late)).toBeNull()
    expect(decodeJwt(getToken()!).exp).toBeGreaterThan(decodeJwt(early).exp!)
  })

  test("keeps parallel requests of different users apart", async () => {
    const names = Array.from({ length: 40 }, (_, index) => `Persona ${index}`)
    const seen = await Promise.all(
      names.map(async (name, index) => {
        const as = { user_id: index + 1, name: ` ${name} ` }
        // The bodies grow from 0 to 195,000 characters, so the requests take unequal time to read.
        // The user must survive that reading as well as the wait in the route.
        const { reply } = await call("POST /things/who", { as, body: { name: "x".repeat(index * 5000) } })
        return reply.payload
      }),
    )
    expect(seen).toEqual(names)
  })
})

// An undefined result becomes null, since JSON would otherwise drop the payload field. The
// database codes 22003 and 53100 get their own status and text, while a plain error is a 500 with
// its own message, or a general one if it has none.
test.each([
  ["GET /things/nothing", 200, { success: true, payload: null }],
  ["GET /things/7", 200, { success: true, payload: "7" }],
  ["GET /7/history", 200, { success: true, payload: "7" }],
  ["GET /things/refused", 409, { success: false, error: "Ya existe", payload: { code: "DUPLICATE" } }],
  ["GET /things/invalid", 400, { success: false, error: "Falta el nombre" }],
  ["GET /things/rule", 422, { success: false, error: "No hay existencias" }],
  ["GET /things/broken", 500, { success: false, error: "disco lleno" }],
  ["GET /things/endless", 400, { success: false, error: "Un número está fuera de rango" }],
  [
    "GET /things/full",
    503,
    { success: false, error: "El disco del servidor está lleno. Libera espacio y vuelve a intentarlo." },
  ],
  ["GET /things/mute", 500, { success: false, error: "Error interno" }],
  ["GET /things/%ZZ", 400, { success: false, error: "Solicitud no válida" }],
  ["GET /elsewhere", 404, { success: false, error: "Ruta no encontrada" }],
] as const)("%s answers %i in the envelope", async (signature, status, reply) => {
  expect(await call(signature, { as: OWNER })).toMatchObject({ status, reply })
})

test("a refusal of money is told as one, and is no error in the log", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue()
  const marks = []
  for (const path of ["short", "broken"] as const)
    marks.push((await call(`GET /things/${path}`, { as: OWNER })).headers.get("Refused"))
  // Both answers are 500, so only this header tells them apart: it is set for a BusinessError and
  // missing for a crash.
  expect(marks).toEqual(["true", null])
  expect(log.mock.calls.map(([text]) => text)).toEqual(["[HTTP] GET /things/broken:"])
  log.mockRestore()
})

test("reads nested and long queries", async () => {
  // Sixty entries exceed the 20 at which qs by default stops building a list; without the raised
  // limit ids would arrive as a record.
  const ids = Array.from({ length: 60 }, (_, index) => `${index}`)
  const query = `range[from]=2026-01-01&${ids.map((id) => `ids[]=${id}`).join("&")}`
  const { reply } = await call(`GET /things?${query}`, { as: OWNER })
  expect(reply.payload).toEqual({ range: { from: "2026-01-01" }, ids })
})

// In Latin-1 the ñ is the single byte F1, which UTF-8 allows only at the start of a longer
// sequence. The limit of 10mb is 10,485,760 bytes, so 11,000,000 characters pass it.
test.each([
  ["is not JSON", '{"name": ', 400, "El contenido de la solicitud no es JSON válido"],
  [
    "is in Latin-1",
    Buffer.from('{"name":"Piña"}', "latin1"),
    400,
    "El contenido de la solicitud no es UTF-8",
  ],
  ["is too large", JSON.stringify({ name: "x".repeat(11_000_000) }), 413, "La solicitud es demasiado grande"],
])("a body that %s gets a clear refusal that a window can read", async (_case, body, status, error) => {
  const refused = await call("POST /things", { as: OWNER, body })
  expect(refused).toMatchObject({ status, reply: { success: false, error } })
  // A browser hides an answer without this header from the page, so it must be set before the body
  // is read.
  expect(refused.headers.get("access-control-allow-origin")).toBe("*")
})

test("a stranger's long body is not read", async () => {
  // Over the public limit of 10,240 bytes and broken JSON besides, so any attempt to read it would
  // give 413 or 400 instead of 401.
  const body = `{"name": ${"x".repeat(11_000)}`
  expect(await call("POST /things", { body })).toMatchObject(UNAUTHORIZED)
  // Health has no POST route here, but the parsers are mounted on its path for every method and
  // refuse the body before a route is sought.
  expect(await call("POST /health", { body })).toMatchObject({ status: 413 })
  expect(await call("POST /health", { body: "{" })).toMatchObject({ status: 400 })
})

test("a creation answers 201", async () => {
  const created = await call("POST /things", { as: OWNER, body: { name: "Café" } })
  expect(created).toMatchObject({ status: 201, reply: { success: true, payload: { name: "Café" } } })
})

test("while the database is restored only probes pass, and strangers learn nothing of it", async () => {
  setRestoreInProgress(true)
  // The token is checked before the maintenance gate; the other way round, this would be a 503 and
  // reveal the restore.
  expect(await call("GET /things")).toMatchObject(UNAUTHORIZED)
  expect(await call("GET /health")).toMatchObject({ status: 200 })
  expect(await call("GET /things", { as: OWNER })).toMatchObject({
    status: 503,
    reply: {
      success: false,
      error: "Servidor en mantenimiento — restauración en curso. Intenta de nuevo en unos segundos.",
      maintenance: true,
    },
  })
})

test("while the shop moves to the cloud nothing is promised for later", async () => {
  // The request is sent inside the callback, while the hold lasts. A move gives 409 with a code,
  // not the 503 that invites another try in a few seconds.
  const refused = await holdEverything(() => call("POST /things", { as: OWNER, body: {} }), { isMove: true })
  expect(refused).toMatchObject({ status: 409, reply: { payload: { code: "SHOP_MOVES" } } })
})

test("warnings stand beside the payload", async () => {
  const { reply } = await call("GET /things/warned", { as: OWNER })
  expect(reply).toEqual({ success: true, payload: 7, warnings: { late: true } })
})

test.each([2000, 2001])("a list of %d rows, sent in pieces, arrives as any other", async (count) => {
  const { reply, headers } = await call(`GET /things/many?count=${count}`, { as: OWNER })
  expect(reply).toEqual({ success: true, payload: rowsOf(count) })
  // Long replies set their type by a separate path from response.json, so the header is compared
  // too.
  expect(headers.get("content-type")).toBe("application/json; charset=utf-8")
})

test("a report with a long list among its fields arrives as any other", async () => {
  const { reply } = await call("GET /things/report", { as: OWNER })
  expect(reply).toEqual({ success: true, payload: reportOf(2001) })
})
