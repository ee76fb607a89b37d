import { existsSync } from "node:fs"
import { join } from "node:path"
import { beforeEach, expect, test, vi } from "vitest"
import type { WhatsappStatus } from "../../../common/whatsapp.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { closeAll, openOn } from "../../../tests/support/stand-ins/pretend-windows.ts"
import { ACCOUNT, connections, latest, script } from "../../../tests/support/stand-ins/whatsapp-client.ts"
import { getWhatsappState, hasWhatsappSession } from "./session.ts"
import {
  connectWhatsapp,
  logoutWhatsapp,
  startWhatsappService,
  stopWhatsappService,
} from "./whatsapp-service.ts"

vi.mock("./client.ts", () => import("../../../tests/support/stand-ins/whatsapp-client.ts"))
vi.mock(
  "../../../platform/windows/window.ts",
  () => import("../../../tests/support/stand-ins/pretend-windows.ts"),
)

useFreshDataFolder()

const CONNECTED = { status: "connected", phone: "573001234567", name: ACCOUNT.name }
let told: () => WhatsappStatus[]

beforeEach(() => {
  // Only these two are faked, as the restart delay uses them. Dates and setImmediate stay real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] })
  connections.length = 0
  const window = openOn("/dashboard")
  told = () =>
    window.told.flatMap(([event, status]) => (event === "whatsapp:status" ? [status] : [])) as never
  return async () => {
    // Comes before the real timers return, so that a pending restart is cleared by the same fake
    // clearTimeout that belongs to it.
    await logoutWhatsapp()
    vi.useRealTimers()
    await closeAll()
  }
})

async function link() {
  await connectWhatsapp()
  latest().tell({ kind: "open" })
  await expect.poll(getWhatsappState).toEqual(CONNECTED)
  return latest()
}

test("a phone is linked by a code, stays linked over a restart, and leaves nothing after a logout", async () => {
  await startWhatsappService()
  expect(connections).toEqual([])
  // The second call finds the first start under way and returns, so one connection is made.
  await Promise.all([connectWhatsapp(), connectWhatsapp()])
  expect(connections).toHaveLength(1)
  latest().tell({ kind: "code", code: "2@abc" })
  // The picture takes longer than the next event, which must not be painted over.
  latest().tell({ kind: "open" })
  await expect.poll(getWhatsappState).toEqual(CONNECTED)
  expect(told()).toMatchObject([
    { status: "connecting" },
    { status: "qr", qr: expect.stringMatching(/^data:image\/png;base64,/) },
    CONNECTED,
  ])

  // Stopping keeps the saved credentials and doesn't unlink the phone. The 10 seconds after it
  // show that no restart of 3 seconds was left behind.
  await stopWhatsappService()
  expect([hasWhatsappSession(), latest().hasEnded, latest().isUnlinked]).toEqual([true, true, false])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(connections).toHaveLength(1)

  await startWhatsappService()
  expect(connections).toHaveLength(2)
  await logoutWhatsapp()
  expect([hasWhatsappSession(), latest().isUnlinked, getWhatsappState()]).toEqual([
    false,
    true,
    { status: "disconnected" },
  ])
  expect(existsSync(join(getDataFolder(), "whatsapp-auth"))).toBe(false)
})

test("a lost connection is made again every 3 seconds, until the phone removes the device", async () => {
  const first = await link()
  first.tell({ kind: "close", isUnlinked: false })
  await expect.poll(getWhatsappState).toEqual({ status: "connecting" })
  // The second connection closes like the first and is replaced after 3 seconds. The third closes
  // as unlinked, so the saved link is wiped and no fourth follows.
  for (const count of [2, 3]) {
    await vi.advanceTimersByTimeAsync(3000)
    expect(connections).toHaveLength(count)
    latest().tell({ kind: "close", isUnlinked: count === 3 })
    // Moves no time, but lets the promise chain handle the close, so that the restart timer is set
    // before the clock goes on.
    await vi.advanceTimersByTimeAsync(0)
  }
  expect([getWhatsappState(), hasWhatsappSession()]).toEqual([{ status: "disconnected" }, false])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(connections).toHaveLength(3)
})

test("a logout ends a start that is under way, and what an old connection still says changes nothing", async () => {
  const first = await link()
  await logoutWhatsapp()
  const second = await link()
  // Were this heeded, it would wipe the credentials that the second connection now uses.
  first.tell({ kind: "close", isUnlinked: true })
  await vi.advanceTimersByTimeAsync(5000)
  expect([getWhatsappState(), hasWhatsappSession(), second.hasEnded, connections.length]).toEqual([
    CONNECTED,
    true,
    false,
    2,
  ])

  second.tell({ kind: "close", isUnlinked: false })
  await expect.poll(getWhatsappState).toEqual({ status: "connecting" })
  const ready = Promise.withResolvers<void>()
  // Holds the restarted session in prepareClient. The logout then clears the mark of that start,
  // so when the wait ends it sees that it was overtaken and opens nothing: the count stays at 2.
  script.ready = ready.promise
  await vi.advanceTimersByTimeAsync(3000)
  await logoutWhatsapp()
  ready.resolve()
  await vi.advanceTimersByTimeAsync(5000)
  expect([connections.length, getWhatsappState()]).toEqual([2, { status: "disconnected" }])
})

test("a start that fails says why, and the next one may succeed", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {})
  script.ready = Promise.reject(new Error("sin espacio en el disco"))
  await connectWhatsapp()
  expect(getWhatsappState()).toEqual({ status: "error", message: "sin espacio en el disco" })
  // The failed start cleared its own mark, so link can begin another at once.
  script.ready = Promise.resolve()
  await link()
})

test("the real library loads, offers what is asked of it, and its session records stay out of the log", async () => {
  const lines: unknown[] = []
  vi.spyOn(console, "info").mockImplementation((...values) => void lines.push(values[0]))
  const { applyConsoleFilter } = await import("./console-filter.ts")
  // Gives a fresh copy of the filter, to be laid over the spy above whatever the copy loaded
  // earlier has already done.
  vi.resetModules()
  const fresh = await import("./console-filter.ts")
  expect(fresh.applyConsoleFilter).not.toBe(applyConsoleFilter)
  fresh.applyConsoleFilter()
  console.info("Closing session:", { privKey: "secret" })
  console.info("[boot] listo")
  expect(lines).toEqual(["[boot] listo"])

  // The client is replaced throughout these tests, so a function missing from the library would
  // otherwise go unnoticed here.
  const library = await import("baileys")
  for (const name of [
    "makeWASocket",
    "useMultiFileAuthState",
    "fetchLatestBaileysVersion",
    "makeCacheableSignalKeyStore",
    "generateMessageIDV2",
    "downloadMediaMessage",
  ] as const)
    expect(library[name], name).toBeTypeOf("function")
})
