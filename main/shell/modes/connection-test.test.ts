/*
 * Runs testConnection against small local servers and compares whole results. The table holds the
 * answers that arrive over HTTP, readable or not; the second test holds the attempts that bring no
 * answer at all.
 */
import { expect, test, vi } from "vitest"
import { findFreePort } from "../../../tests/support/stand-ins/free-port.ts"
import { serveLocally } from "../../../tests/support/stand-ins/local-server.ts"
import { testConnection } from "./connection-test.ts"

const latencyMs = expect.any(Number)
const caja = { hostname: "caja", ipv4: "192.0.2.7", platform: "win32" }
const unknown = { hostname: "desconocido", ipv4: null, platform: "desconocido" }

test.each([
  [200, JSON.stringify({ payload: caja }), { success: true, latencyMs, serverInfo: caja }],
  [200, '{"success":false,"payload":{"hostname":7}}', { success: true, latencyMs, serverInfo: unknown }],
  [200, "<html>", { success: true, latencyMs }],
  [200, "null", { success: true, latencyMs }],
  [500, "", { success: false, error: "HTTP 500" }],
])("a server that answers %i %s", async (status, body, result) => {
  // Other paths get 404, so asking anywhere but /health would fail the rows that expect success.
  const address = await serveLocally(({ url }, response) =>
    response.writeHead(url === "/health" ? status : 404).end(body),
  )
  expect(await testConnection(address)).toStrictEqual(result)
})

test("each way of not answering has its own words", async () => {
  const errorOf = async (address: string) => ((await testConnection(address)) as { error: string }).error
  expect(await errorOf("caja 1")).toBe("La dirección no es válida")
  // Nobody listens on a port just found free, so the connection is refused.
  expect(await errorOf(`http://127.0.0.1:${await findFreePort()}`)).toMatch(/^Conexión rechazada/)
  expect(await errorOf(await serveLocally(({ socket }) => socket.destroy()))).toBe(
    "El servidor cortó la conexión",
  )
  const soon = AbortSignal.timeout(50)
  // The wait ends after 50 ms, yet the message still speaks of 5 seconds; the last check proves
  // that 5000 was the limit asked for.
  const limit = vi.spyOn(AbortSignal, "timeout").mockReturnValueOnce(soon)
  expect(await errorOf(await serveLocally(() => {}))).toBe("El servidor no respondió en 5 segundos")
  expect(limit).toHaveBeenCalledWith(5000)
})
