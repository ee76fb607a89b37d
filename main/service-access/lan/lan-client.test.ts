import { expect, test, vi } from "vitest"
import { BusinessError } from "../../../common/business-error.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { type LanAnswer, startLanServer } from "../../../tests/support/stand-ins/lan-server.ts"
import { setToken } from "../../identity/stored-session.ts"
import { setAppMode, setServerUrl } from "../machine/machine-settings.ts"
import { lanFetch, lanGet, lanOrLocal } from "./lan-client.ts"

useFreshDataFolder()

async function tillOf(answer: LanAnswer) {
  const lan = await startLanServer(() => answer)
  setAppMode("client")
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

test.each<[LanAnswer, object]>([
  [[204], { success: true, payload: null }],
  [[200, { success: false, message: "No" }], { success: false, error: "No" }],
  [[200, "<html>"], { success: false, error: "<html>" }],
  [[200, "null"], { success: false, error: "null" }],
  [[500, "<html>"], { success: false, error: "HTTP 500: <html>" }],
  [[404, {}], { success: false, error: "HTTP 404" }],
  [[422, { error: "Sin stock", payload: { code: "X" } }], { success: false, error: "Sin stock", code: "X" }],
  [[409, { message: "Repetida", code: "Y" }], { success: false, error: "Repetida", code: "Y" }],
])("the reply %j reads as %j", async (answer, result) => {
  await tillOf(answer)
  expect(await lanGet("/", () => 1)).toMatchObject(result)
})

test.each([
  ["GET", undefined, "reset", 3],
  ["POST", { client_operation_id: "key" }, "reset", 3],
  ["POST", { amount: 5000 }, "reset", 1],
  ["GET", undefined, "silence", 1],
] as const)("%s %j, met by %s, reaches the server %i times", async (method, body, answer, times) => {
  const lan = await tillOf(answer)
  const { error } = await lanFetch(method, "/", body, answer === "silence" ? 300 : undefined)
  expect(error).toMatch(answer === "silence" ? "timeout (300ms)" : "ECONNRESET: ")
  expect(lan.heard).toHaveLength(times)
})

test("what never got a connection is sent again, whatever it is", async () => {
  const lan = await tillOf([201, { success: true }])
  await lan.goAway()
  vi.spyOn(console, "warn").mockImplementationOnce(lan.comeBack)
  expect(await lanFetch("POST", "/pos-data/transfer", { amount: 5000 })).toEqual({ success: true })
  expect(lan.heard).toHaveLength(1)
})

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
