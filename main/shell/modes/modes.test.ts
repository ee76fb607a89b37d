import { writeFileSync } from "node:fs"
import { join } from "node:path"
import { setImmediate as nextTurn } from "node:timers/promises"
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest"
import type { AppMode } from "../../../common/machine/app-mode.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { ask, askFrom } from "../../../tests/support/drivers/bridge.ts"
import { serveLocally } from "../../../tests/support/stand-ins/local-server.ts"
import { closeAll, getWindows, openOn, openRoutes } from "../../../tests/support/stand-ins/pretend-windows.ts"
import { getCurrentUserOrNull } from "../../identity/acting-user.ts"
import { getToken, setToken } from "../../identity/stored-session.ts"
import { generateToken } from "../../identity/tokens.ts"
import {
  clearAppMode,
  getAppMode,
  getServerUrl,
  setAppMode,
  setServerUrl,
} from "../../service-access/machine/machine-settings.ts"
import { discoverMdnsServers } from "../network/mdns.ts"
import { sweepSubnetForTendalix } from "../network/subnet-sweep.ts"
import { loadSettingsFile } from "../settings-file.ts"
import { onAppReady, onSecondInstance } from "../start.ts"
import { enterCloudSession } from "./mode-switches.ts"

/** The services are stand-ins that only note whether they run. */
const machine = vi.hoisted(() => {
  const running = new Set<string>()
  const stopped: string[] = []
  const service = async (original: () => Promise<object>, ...names: string[]) => ({
    ...(await original()),
    ...Object.fromEntries(
      names.flatMap((name) => [
        [`start${name}`, vi.fn((): unknown => running.add(name))],
        [`stop${name}`, (): unknown => running.delete(name) && stopped.push(name)],
      ]),
    ),
  })
  return { running, stopped, service, boot: vi.fn(), countOwners: vi.fn(), quit: vi.fn(), onQuit: vi.fn() }
})
vi.mock(
  "../../../platform/windows/window.ts",
  () => import("../../../tests/support/stand-ins/pretend-windows.ts"),
)
vi.mock("../../../platform/lifecycle.ts", async (original) => ({
  ...(await original()),
  quit: machine.quit,
  onQuit: machine.onQuit,
}))
vi.mock("../server/http-server.ts", (original) => machine.service(original, "HttpServer"))
vi.mock("../../sales/outbox/outbox.ts", (original) => machine.service(original, "OutboxFlusher"))
vi.mock("../network/health-pollers.ts", (original) =>
  machine.service(original, "ServerHealthPoller", "CloudHealthPoller"),
)
vi.mock("../../treasury/expenses/period-scheduler.ts", (original) =>
  machine.service(original, "FixedExpensesScheduler"),
)
vi.mock("../../database/data-source.ts", async (original) => ({
  ...(await original()),
  closeDataSource: () => machine.stopped.push("DataSource"),
}))
vi.mock("../../access/sign-in/first-owner.ts", () => ({ countOwners: machine.countOwners }))
vi.mock("../network/mdns.ts")
vi.mock("../network/subnet-sweep.ts")
vi.mock("./server-boot.ts", () => ({ bootServer: machine.boot }))
// One process starts many times here, and a channel takes one handler only.
vi.mock("../controllers.ts", async (original) => {
  const { registerAllControllers } = await original<typeof import("../controllers.ts")>()
  return { registerAllControllers: vi.fn().mockImplementationOnce(registerAllControllers) }
})

useFreshDataFolder()
afterEach(() => vi.unstubAllEnvs())

const SERVICES = {
  server: ["FixedExpensesScheduler", "HttpServer", "OutboxFlusher"],
  client: ["OutboxFlusher", "ServerHealthPoller"],
  cloud: ["CloudHealthPoller", "OutboxFlusher"],
}
const ADDRESS = "http://192.0.2.7:3800"

const running = () => [...machine.running].sort()
const shutDown = () => machine.onQuit.mock.lastCall?.[0]()
const bootEnds = (outcome: string) =>
  machine.boot.mockImplementation(async () => {
    openOn("/boot")
    return outcome
  })

async function startIn(mode: AppMode | null) {
  if (mode) setAppMode(mode)
  else {
    clearAppMode()
    // With an owner in its database it would become a server again.
    machine.countOwners.mockResolvedValue(0)
  }
  await onAppReady()
}

beforeEach(async () => {
  await shutDown()
  await closeAll()
  await nextTurn()
  machine.stopped.length = 0
  machine.quit.mockClear()
  machine.boot.mockClear()
  bootEnds("ok")
  machine.countOwners.mockResolvedValue(1)
})

describe("a start", () => {
  test.each([
    [null, [], "/mode-select", []],
    ["server", SERVICES.server, "/login", ["FixedExpensesScheduler", "OutboxFlusher", "HttpServer"]],
    ["client", SERVICES.client, "/login", ["ServerHealthPoller", "OutboxFlusher"]],
    ["cloud", SERVICES.cloud, "/cloud-auth", ["CloudHealthPoller", "OutboxFlusher"]],
  ] as const)("in mode %s runs %j at %s, and quitting stops them in order", async (...expected) => {
    const [mode, services, route, stops] = expected
    await startIn(mode)
    await nextTurn()
    expect([running(), openRoutes()]).toEqual([services, [route]])
    expect(machine.boot).toHaveBeenCalledTimes(mode === "server" ? 1 : 0)
    expect(machine.quit).not.toHaveBeenCalled()
    await shutDown()
    expect(machine.stopped).toEqual([...stops, "DataSource"])
  })

  test("whose boot is cancelled quits, with nothing started", async () => {
    bootEnds("aborted")
    await startIn("server")
    expect(machine.quit).toHaveBeenCalledOnce()
    expect([running(), openRoutes()]).toEqual([[], ["/boot"]])
  })

  test("goes on when a scheduler fails", async () => {
    const { startFixedExpensesScheduler } = await import("../../treasury/expenses/period-scheduler.ts")
    vi.mocked(startFixedExpensesScheduler).mockImplementationOnce(() => {
      throw new Error("sin base de datos")
    })
    await startIn("server")
    expect([running(), openRoutes()]).toEqual([["HttpServer", "OutboxFlusher"], ["/login"]])
  })

  test("that finds its database gone again leaves the way in to the start window", async () => {
    machine.countOwners.mockRejectedValue(new Error("Conexión perdida"))
    await startIn("server")
    expect(openRoutes()).toEqual(["/"])
  })

  test("without a mode shows a window while a database is asked what this installation was", async () => {
    vi.stubEnv("DATABASE_URL", "postgresql://127.0.0.1:1/shop")
    await startIn(null)
    expect(openRoutes()).toEqual(["/"])
  })

  test.each([
    ["refuses it", 401, "/login"],
    ["still takes it, whatever the till's clock says,", 200, "/dashboard"],
    ["is away", undefined, "/dashboard"],
  ])("of a till whose session has ended, while its server %s opens %s", async (_, status, route) => {
    const url = await serveLocally((_, response) =>
      response.writeHead(status!).end(JSON.stringify({ success: status === 200 })),
    )
    setServerUrl(status ? url : "http://127.0.0.1:1")
    setToken(`e30.${btoa('{"exp":1}')}.`)
    await startIn("client")
    expect(openRoutes()).toEqual([route])
  })

  test("keeps the link with which somebody starts a second copy meanwhile", async () => {
    onSecondInstance(["tendalix://reset-password?token=abc"])
    expect(openRoutes()).toEqual([])
    await startIn("client")
    expect(await askFrom(getWindows()[0]!, "deep-link:consume-pending")).toBe("/reset-password?token=abc")
  })

  test("takes from the data folder's settings file only what is not set yet", async () => {
    vi.stubEnv("HTTP_SERVER_PORT", "4100")
    vi.stubEnv("TENDALIX_CLOUD_API_URL", undefined)
    writeFileSync(
      join(getDataFolder(), ".env"),
      "HTTP_SERVER_PORT=4200\nTENDALIX_CLOUD_API_URL=https://nube.example\n",
    )
    loadSettingsFile(getDataFolder())
    expect(await ask("config:get-lan-ip")).toMatchObject({ port: 4100 })
    expect(await ask("config:get-cloud-api-url")).toBe("https://nube.example")
  })

  test("without a mode that settles on the cloud runs the cloud's services at once", async () => {
    vi.stubEnv("TENDALIX_CLOUD_API_URL", "https://nube.example")
    await startIn(null)
    expect([getAppMode(), running(), openRoutes()]).toEqual(["cloud", SERVICES.cloud, ["/cloud-auth"]])
  })
})

test("the application ends with its last window, but not between two", async () => {
  await startIn("client")
  await Promise.all([ask("auth:open-dashboard"), ask("auth:open-dashboard")])
  await nextTurn()
  expect(openRoutes()).toEqual(["/dashboard"])
  await closeAll()
  openOn("/login")
  await nextTurn()
  expect(machine.quit).not.toHaveBeenCalled()
  await closeAll()
  await nextTurn()
  expect(machine.quit).toHaveBeenCalled()
})

test("a server that is found both ways is offered once, in its announced place, by its machine's name", async () => {
  const server = (name: string, host: string) => ({ name, host, port: 3800, url: `http://${host}:3800` })
  const [announced, swept] = [server("Tendalix Server", "192.0.2.7"), server("caja", "192.0.2.7")]
  vi.mocked(discoverMdnsServers).mockResolvedValue([announced])
  vi.mocked(sweepSubnetForTendalix).mockResolvedValue([server("bodega", "192.0.2.3"), swept])
  await startIn(null)
  expect(await ask("config:discover-servers")).toEqual([swept, server("bodega", "192.0.2.3")])
})

describe("a switch", () => {
  const switches = {
    client: () => ask("config:apply-client-mode", ADDRESS),
    cloud: () => ask("config:apply-cloud-mode"),
    server: () => ask("config:apply-server-mode"),
    none: () => ask("config:back-to-mode-select"),
  }

  test.each([
    ["server", "client", SERVICES.client, "/login"],
    ["server", "cloud", ["CloudHealthPoller", "HttpServer", "OutboxFlusher"], "/cloud-auth"],
    ["server", "none", ["HttpServer"], "/mode-select"],
    ["server", "server", SERVICES.server, "/login"],
    ["client", "server", SERVICES.server, "/login"],
    ["client", "cloud", SERVICES.cloud, "/cloud-auth"],
    ["client", "client", SERVICES.client, "/login"],
    ["cloud", "client", SERVICES.client, "/login"],
    ["cloud", "none", [], "/mode-select"],
  ] as const)(
    "from %s to %s leaves %j running, at %s, and nobody signed in",
    async (from, to, services, route) => {
      await startIn(from)
      await ask("auth:set-token", await generateToken({ user_id: 1 }))
      await ask("auth:open-dashboard")
      await ask("pos:open-window", {})

      expect(await switches[to]()).toEqual({ success: true })
      await nextTurn()
      expect([getAppMode() ?? "none", running(), openRoutes()]).toEqual([to, services, [route]])
      expect([getToken(), getCurrentUserOrNull()]).toEqual([null, null])
      expect(getServerUrl()).toBe(to === "client" ? ADDRESS : null)
      expect(machine.quit).not.toHaveBeenCalled()
    },
  )

  test("into a session of the cloud is stored before the old server stops, on whichever road", async () => {
    await startIn("server")
    const stored: unknown[] = []
    await enterCloudSession("de la nube", () =>
      stored.push(getAppMode(), getToken(), running().includes("HttpServer")),
    )
    expect([stored, running()]).toEqual([["cloud", "de la nube", true], SERVICES.cloud])

    await startIn("server")
    await switches.cloud()
    await ask("auth:set-token", "de la nube")
    expect(running()).toEqual(SERVICES.cloud)
  })

  test("to a server without an owner boots once, also on a double click, and ends at the setup", async () => {
    await startIn(null)
    await Promise.all([switches.server(), switches.server()])
    expect(machine.boot).toHaveBeenCalledOnce()
    expect(openRoutes()).toEqual(["/setup"])
  })

  test("to a server whose boot is cancelled forgets the mode", async () => {
    await startIn("client")
    bootEnds("aborted")
    expect(await switches.server()).toEqual({ success: false, message: "Boot cancelado por el usuario." })
    expect([getAppMode(), running(), openRoutes()]).toEqual([null, [], ["/mode-select"]])
  })

  test("to a server that fails after its boot keeps the mode and says why", async () => {
    await startIn(null)
    machine.countOwners.mockRejectedValue(new Error("Conexión perdida"))
    expect(await switches.server()).toEqual({ success: false, message: "Conexión perdida" })
    expect([getAppMode(), openRoutes()]).toEqual(["server", ["/mode-select"]])
  })

  test("with a bad mode or address changes nothing", async () => {
    await startIn("server")
    await ask("auth:set-token", "token")
    for (const url of ["", "  ", 7 as never]) {
      expect(await ask("config:apply-client-mode", url)).toEqual({ success: false, message: "URL inválida." })
      expect(await ask("config:set-server-url", url)).toEqual({ success: false, message: "URL inválida." })
    }
    expect(await ask("config:set-mode", "Server" as AppMode)).toMatchObject({
      message: expect.stringMatching(/^Modo inválido/),
    })
    expect([getAppMode(), getServerUrl(), getToken()]).toEqual(["server", null, "token"])
    expect([running(), openRoutes()]).toEqual([SERVICES.server, ["/login"]])
  })
})
