/*
 * Runs the LAN client against servers that reply, stall or break the connection, and checks what
 * the caller gets back and how many requests arrived. `tillOf` makes this process a client till of
 * a server with one fixed answer, so it has to run before the call under test. Later cases cover
 * retries, change keys that outlive a failed attempt, and server mode, where the work runs in this
 * process.
 */
import { once } from "node:events"
import { createServer, type IncomingMessage } from "node:http"
import type { AddressInfo } from "node:net"
import { UnsecuredJWT } from "jose"
import { expect, onTestFinished, test, vi } from "vitest"
import { BusinessError } from "../../../common/business-error.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { type LanAnswer, startLanServer } from "../../../tests/support/stand-ins/lan-server.ts"
import { closeAll, openOn } from "../../../tests/support/stand-ins/pretend-windows.ts"
import { setToken } from "../../identity/stored-session.ts"
import { setAppMode, setServerUrl } from "../machine/machine-settings.ts"
import { lanFetch, lanGet, lanOrLocal } from "./lan-client.ts"

vi.mock(
  "../../../platform/windows/window.ts",
  () => import("../../../tests/support/stand-ins/pretend-windows.ts"),
)
useFreshDataFolder()

async function tillOf(answer: LanAnswer) {
  const lan = await startLanServer(() => answer)
  setAppMode("client")
  // The extra slashes must be stripped before the path is joined on, or the server would not hear
  // exactly `/sales/1?a=b`.
  setServerUrl(`${lan.url}//`)
  return lan
}

test("a till sends path, body and token to its server and does no work itself", async () => {
  const lan = await tillOf([200, { success: true, payload: { id: 7 } }])
  setToken("ana")
  const local = vi.fn()
  expect(await lanOrLocal("DELETE", "/sales/1?a=b", { reason: "año" }, local)).toEqual({
    success: true,
    payload: { id: 7 },
  })
  expect(lan.heard).toEqual([{ what: "DELETE /sales/1?a=b", body: { reason: "año" }, token: "ana" }])
  expect(local).not.toHaveBeenCalled()
})

/** A Wi-Fi's page is no answer of the server's, and nothing for a cashier to read. */
const NOBODY = { success: false, error: "Servidor no disponible. Verifica la conexión.", code: "NO_ANSWER" }

// An empty 204 counts as success, while text that is no JSON record, even a valid `null`, counts
// as no answer whatever its status. A code is found in the payload or beside it.
test.each<[LanAnswer, object]>([
  [[204], { success: true, payload: null }],
  [[200, { success: false, message: "No" }], { success: false, error: "No" }],
  [[200, "<html>"], NOBODY],
  [[200, "null"], NOBODY],
  [[500, "<html>"], NOBODY],
  [[404, {}], { success: false, error: "HTTP 404" }],
  [[422, { error: "Sin stock", payload: { code: "X" } }], { success: false, error: "Sin stock", code: "X" }],
  [[409, { message: "Repetida", code: "Y" }], { success: false, error: "Repetida", code: "Y" }],
])("the reply %j reads as %j", async (answer, result) => {
  await tillOf(answer)
  expect(await lanGet("/", () => 1)).toMatchObject(result)
})

// Three is the client's limit of attempts. A reset may come after the work was done, so the POST
// without a key goes out once: this server has never shown that it knows keys.
test.each([
  ["GET", undefined, "reset", 3],
  ["POST", { client_operation_id: "key" }, "reset", 3],
  ["POST", { amount: 5000 }, "reset", 1],
] as const)("%s %j, met by %s, reaches the server %i times", async (method, body, answer, times) => {
  const lan = await tillOf(answer)
  expect(await lanFetch(method, "/", body)).toEqual(NOBODY)
  expect(lan.heard).toHaveLength(times)
})

test.each<[LanAnswer, boolean]>([
  [[401, { success: false, error: "No autorizado" }], true],
  [[403, { success: false, error: "Sin permisos", payload: { code: "OUT_OF_SERVICE" } }], true],
  [[403, { success: false, error: "Sin permisos" }], false],
])("%j tells the windows of the token's holder that their session is over: %o", async (answer, isOver) => {
  await tillOf(answer)
  setToken("ana")
  const window = openOn("/dashboard")
  await lanGet("/", () => 1)
  expect(window.told).toEqual(isOver ? [["auth:session-ended"]] : [])
  await closeAll()
})

// A time-out carries no error code, so it matches neither set of retryable codes, and even a GET
// gets one attempt.
test("a server that keeps silent is not asked again", async () => {
  const lan = await tillOf("silence")
  expect(await lanFetch("GET", "/", undefined, 300)).toEqual(NOBODY)
  // On a busy machine the time can be up before the request has left.
  expect(lan.heard.length).toBeLessThan(2)
})

test("a server that knows keys gets any change again, and tells a second press that the first went through", async () => {
  const asked: IncomingMessage[] = []
  // The GET takes the first reply, and one press uses up all three "lost". The next two presses
  // get "crash" and "repeat" under the same key; the last "first" answers a new change.
  const replies = ["first", "lost", "lost", "lost", "crash", "repeat", "first"]
  const server = createServer((request, response) => {
    asked.push(request)
    const reply = replies.shift()
    if (reply === "lost") return void request.socket.resetAndDestroy()
    // Even "false" tells the client that this server knows keys; without the header, a reset POST
    // would not be sent again.
    response.setHeader("Idempotency-Replayed", String(reply === "repeat"))
    if (reply === "crash") response.statusCode = 500
    response.end(JSON.stringify({ success: reply !== "crash" }))
  }).listen(0, "127.0.0.1")
  onTestFinished(() => void server.close())
  await once(server, "listening")
  setAppMode("client")
  setServerUrl(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)

  await lanFetch("GET", "/")
  const adjust = () => lanFetch("POST", "/cash-register/adjust", { target_balance: 5000 })
  // Each token differs but names the same user, and the key depends on the user's id, so a renewed
  // session still repeats the same change.
  const renewSession = (exp: number) => setToken(new UnsecuredJWT({ user_id: 2, exp }).encode())
  renewSession(1)
  expect(await adjust()).toEqual(NOBODY)
  renewSession(2)
  expect(await adjust()).toMatchObject({ error: "HTTP 500" })
  expect(await adjust()).toMatchObject({ success: false, code: "DUPLICATE_OPERATION" })
  expect(await adjust()).toEqual({ success: true })
  const [read, ...keys] = asked.map(({ headers }) => headers["idempotency-key"])
  expect(read).toBeUndefined()
  // Three lost attempts, the 500 and the repeat share one key. Only a readable reply below 500
  // ends a change, so the sixth request gets a new key.
  expect(new Set(keys.slice(0, 5)).size).toBe(1)
  expect(keys[5]).not.toBe(keys[0])
})

test("what never got a connection is sent again, whatever it is", async () => {
  const lan = await tillOf([201, { success: true }])
  await lan.goAway()
  // The client warns just before it pauses for a retry, so the server returns after the first
  // attempt failed and in time for the second.
  vi.spyOn(console, "warn").mockImplementationOnce(lan.comeBack)
  expect(await lanFetch("POST", "/pos-data/transfer", { amount: 5000 })).toEqual({ success: true })
  expect(lan.heard).toHaveLength(1)
})

// With no address stored the base is empty, and `/sales` alone cannot be parsed as a URL.
test("a till without a server's address says so", async () => {
  setAppMode("client")
  expect((await lanGet("/sales", () => 1)).error).toMatch(/^URL inválida: /)
})

test("a server does the work itself; its refusals keep text and code", async () => {
  setAppMode("server")
  expect(await lanGet("/", () => null)).toEqual({ success: true, payload: null })
  expect(await lanGet("/", () => Promise.reject(new BusinessError("Sin stock", { code: "X" })))).toEqual({
    success: false,
    payload: null,
    error: "Sin stock",
    code: "X",
  })
})
