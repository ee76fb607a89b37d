/*
 * Plays the loss of the browser while a window is still opening, and expects the start window in
 * its place without the application quitting. The order matters: loss, closing, then the failed
 * opening.
 */
import { setImmediate as nextTurn } from "node:timers/promises"
import { expect, test, vi } from "vitest"
import { onBrowserLost } from "../../../platform/windows/browser.ts"
import { openOn, openRoutes } from "../../../tests/support/stand-ins/pretend-windows.ts"
import { reopenAfterLostBrowser } from "./lost-browser.ts"
import { quitWithLastWindow } from "./window-swap.ts"

/**
 * Hoisted because the mock factories run before ordinary constants exist.
 */
const quit = vi.hoisted(() => vi.fn())
vi.mock(
  "../../../platform/windows/window.ts",
  () => import("../../../tests/support/stand-ins/pretend-windows.ts"),
)
vi.mock("../../../platform/lifecycle.ts", async (original) => ({ ...(await original()), quit }))
vi.mock("../../../platform/windows/browser.ts", async (original) => ({
  ...(await original()),
  onBrowserLost: vi.fn(),
}))

test("a window that was just opening when the browser died does not pass for one that is there", async () => {
  quitWithLastWindow()
  reopenAfterLostBrowser()
  const { promise, reject } = Promise.withResolvers<void>()
  // Its opening stays pending, so hasOpenWindow has to wait instead of counting the listed window.
  const doomed = Object.assign(openOn("/pos"), { opened: promise })
  vi.mocked(onBrowserLost).mock.lastCall![0](Promise.resolve("SIGKILL"))
  await nextTurn()
  await doomed.close()
  // With no opening left that can succeed, hasOpenWindow yields false and "/" opens.
  reject(new Error("Target closed"))
  await nextTurn()
  expect(openRoutes()).toEqual(["/"])
  expect(quit).not.toHaveBeenCalled()
})
