import { afterEach, beforeEach, expect, test, vi } from "vitest"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { findFreePort } from "../../../tests/support/stand-ins/free-port.ts"
import { serveLocally } from "../../../tests/support/stand-ins/local-server.ts"
import { setAppMode } from "../../service-access/machine/machine-settings.ts"
import { announceMdnsService, withdrawMdnsService } from "../network/mdns.ts"
import { startHttpServer, stopHttpServer } from "./http-server.ts"

const answer = vi.hoisted(() => vi.fn())
vi.mock("../network/mdns.ts")
vi.mock("../../service-access/rest/application.ts", () => ({ createApp: () => answer }))
useFreshDataFolder()
afterEach(() => vi.unstubAllEnvs())

const logged = vi.spyOn(console, "log")
const failures = vi.spyOn(console, "error")

async function useNewPort() {
  const port = await findFreePort()
  vi.stubEnv("HTTP_SERVER_PORT", String(port))
  return port
}
const get = (port: number) =>
  fetch(`http://127.0.0.1:${port}`).then(
    (response) => response.text(),
    () => "nobody listens",
  )

beforeEach(() => {
  vi.clearAllMocks()
  answer.mockImplementation((_, response) => response.end("ok"))
})
afterEach(stopHttpServer)

test("it listens once, announces itself in server mode only, and follows its settings after a stop", async () => {
  const first = await useNewPort()
  startHttpServer()
  startHttpServer()
  expect(logged).toHaveBeenCalledWith("[HTTP] Servidor ya está corriendo, se omite reinicio")
  await expect.poll(() => get(first)).toBe("ok")
  await stopHttpServer()
  expect(withdrawMdnsService).toHaveBeenCalledOnce()

  const second = await useNewPort()
  setAppMode("server")
  startHttpServer()
  await expect.poll(() => get(second)).toBe("ok")
  expect(await get(first)).toBe("nobody listens")
  expect(announceMdnsService).toHaveBeenCalledExactlyOnceWith(second)
})

test("a stop lets a request that is under way finish", async () => {
  const port = await useNewPort()
  startHttpServer()
  await expect.poll(() => get(port)).toBe("ok")
  let stopped: Promise<void> | undefined
  answer.mockImplementation((_, response) => {
    stopped = stopHttpServer()
    setTimeout(() => response.end("cobrado"), 60)
  })
  expect(await get(port)).toBe("cobrado")
  await stopped
  expect(await get(port)).toBe("nobody listens")
})

test("a stop that comes before the listener leaves none behind", async () => {
  const port = await useNewPort()
  startHttpServer()
  await stopHttpServer()
  expect(await get(port)).toBe("nobody listens")
})

test("a taken port is told, and does not keep a later start from trying", async () => {
  const taken = new URL(await serveLocally(() => {}, { host: "0.0.0.0" })).port
  vi.stubEnv("HTTP_SERVER_PORT", taken)
  startHttpServer()
  await expect
    .poll(() => failures.mock.lastCall)
    .toEqual([`[HTTP] Puerto ${taken} en uso. Cambia HTTP_SERVER_PORT.`])
  const port = await useNewPort()
  startHttpServer()
  await expect.poll(() => get(port)).toBe("ok")
})

test('only "false" switches it off', async () => {
  const port = await useNewPort()
  vi.stubEnv("ENABLE_HTTP_SERVER", "false")
  startHttpServer()
  expect(logged).toHaveBeenCalledWith("[HTTP] Servidor deshabilitado (ENABLE_HTTP_SERVER=false)")
  expect(await get(port)).toBe("nobody listens")
  vi.stubEnv("ENABLE_HTTP_SERVER", "0")
  startHttpServer()
  await expect.poll(() => get(port)).toBe("ok")
})
