/*
 * Runs the whole boot against the test database, with an event emitter in place of the window.
 * Requests go through the same channels that the screen uses, and the promise of runBoot shows how
 * each run ends: acknowledged, timed out, closed or replaced by a newer run.
 */
import { EventEmitter } from "node:events"
import { afterEach, beforeEach, expect, test, vi } from "vitest"
import { encode } from "../../../bridge/wire.ts"
import type { CredentialsPayload } from "../../../common/machine/boot.ts"
import { quit } from "../../../platform/lifecycle.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { windowBridge } from "../../service-access/bridge/channels.ts"
import { runBoot } from "./run-boot.ts"

// Mocked so that quitting can be observed without ending the test process.
vi.mock("../../../platform/lifecycle.ts")
useTestDatabase()
useFreshDataFolder()
beforeEach(() => {
  vi.stubEnv("TENDALIX_FIND_POSTGRES", "false")
})
afterEach(() => vi.useRealTimers())

function openBoot() {
  const post = vi.fn(async (_text: string) => {})
  const window = Object.assign(new EventEmitter(), { post }) as unknown as AppWindow
  const acknowledge = () =>
    windowBridge.onMessage(window, encode({ kind: "message", channel: "boot:complete-ack", values: [] }))
  return { window, post, acknowledge, result: runBoot(window) }
}

test("a run waits for its screen's start, and ends with its acknowledgement", async () => {
  const { post, acknowledge, result } = openBoot()
  // This acknowledgement comes before the end and must be ignored; otherwise the run would be over
  // and the requests below would find none active.
  acknowledge()
  expect(await ask("boot:submit-credentials", { reason: "admin-password", password: "" })).toEqual({
    success: true,
  })
  expect(await ask("boot:submit-credentials", { password: 4 } as unknown as CredentialsPayload)).toEqual({
    success: false,
    message: "Credenciales inválidas.",
  })
  expect(post).not.toHaveBeenCalled()
  expect(await ask("boot:start")).toEqual({ success: true })
  expect(post).toHaveBeenLastCalledWith(expect.stringContaining('"complete"'))
  acknowledge()
  expect(await result).toBe("ok")
  expect(await ask("boot:retry")).toEqual({ success: false, message: "Orquestador de boot inactivo." })
})

test("without an acknowledgement it ends after five seconds", async () => {
  // Only these two functions are faked, and they still advance with real time, so that other code
  // waiting on a timer can go on.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"], shouldAdvanceTime: true })
  const { result } = openBoot()
  await ask("boot:start")
  vi.advanceTimersByTime(5000)
  // A settled result wins the race because it stands first; a pending one would give "still
  // waiting".
  expect(await Promise.race([result, "still waiting"])).toBe("ok")
})

test("a window that closes aborts, even after the last step", async () => {
  const { window, result } = openBoot()
  await ask("boot:start")
  window.emit("closed")
  expect(await result).toBe("aborted")
})

// Opening the second run cancels the first. The old window's close must then leave the new run
// alone, which the successful retry shows.
test("a newer run takes over, and its close button ends the application", async () => {
  const [first, second] = [openBoot(), openBoot()]
  expect(await first.result).toBe("aborted")
  first.window.emit("closed")
  expect(await ask("boot:retry")).toEqual({ success: true })
  await ask("boot:quit-app")
  expect(await second.result).toBe("aborted")
  // Polled because quit is called from a timer, 50 ms after the request.
  await expect.poll(() => quit).toHaveBeenCalled()
})
