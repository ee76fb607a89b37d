/*
 * Drives deep links through pretend windows, from the argument list to what a window is told or
 * gets when it asks. One test follows links that are delivered at once, the other links that have
 * to wait in the module's single pending slot. That slot outlives a test, whereas the windows are
 * closed before each one.
 */
import { beforeEach, expect, test, vi } from "vitest"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import { askFrom } from "../../tests/support/drivers/bridge.ts"
import { closeAll, openOn } from "../../tests/support/stand-ins/pretend-windows.ts"
import { findDeepLinkInArgv, handleDeepLinkUrl, registerDeepLinkController } from "./deep-links.ts"

vi.mock("../../platform/windows/window.ts", () => import("../../tests/support/stand-ins/pretend-windows.ts"))
useFreshDataFolder()
registerDeepLinkController()
beforeEach(async () => void (await closeAll()))

const consume = (window: object) => askFrom(window, "deep-link:consume-pending")

// The token a%2Bb is decoded to a+b and encoded again on its way, and next is dropped. The last
// link cannot be parsed at all.
test.each([
  ["tendalix://reset-password?token=a%2Bb&next=/pos", "/reset-password?token=a%2Bb"],
  ["TENDALIX://Reset-Password/?token=abc", "/reset-password?token=abc"],
  ["tendalix://reset-password", "/reset-password"],
  ["tendalix://pos?editTicket=4", undefined],
  ["tendalix://[", undefined],
])("%s leads the window in front to %s", (link, route) => {
  const window = Object.assign(openOn("/login"), { isMinimized: true })
  handleDeepLinkUrl(findDeepLinkInArgv(["node", "main.ts", link])!)
  expect(window.told).toEqual(route ? [["deep-link:navigate", route]] : [])
  // The window is shown only after the link has been checked, so an ignored link leaves it
  // minimized.
  expect(window.isMinimized).toBe(!route)
})

test("the newest link waits, past the boot and start windows, a till and a page that loads, and is handed out once", async () => {
  handleDeepLinkUrl("tendalix://reset-password?token=0")
  for (const window of [openOn("/boot"), openOn("/")]) {
    await window.focus()
    handleDeepLinkUrl("tendalix://reset-password?token=1")
    // A passing window gets null before the slot is touched, so the link goes on waiting.
    expect([await consume(window), window.told]).toEqual([null, []])
  }
  expect(await consume(openOn("/pos"))).toBeNull()
  // A page that loads is not told. Token 2 replaces token 1 in the slot, and the first question
  // empties it.
  const login = Object.assign(openOn("/login"), { isLoading: true })
  handleDeepLinkUrl("tendalix://reset-password?token=2")
  expect([await consume(login), await consume(login), login.told]).toEqual([
    "/reset-password?token=2",
    null,
    [],
  ])
})
