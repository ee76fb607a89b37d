/*
 * Asks for the desktop's services over the bridge, as a screen would, and checks the answers and
 * what reaches the platform: notifications, the badge, message boxes, the machine's description
 * and stored settings. The platform modules are mocked, so no real box or notification appears,
 * and the tests read the last call of a mock. The mocks are shared by the whole file, so the test
 * that counts boxes clears its mock first.
 */
import { networkInterfaces } from "node:os"
import { expect, test, vi } from "vitest"
import { setBadgeCount, showNotification } from "../../platform/notifications.ts"
import { showMessageBox } from "../../platform/windows/message-box.ts"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import { ask, askFrom } from "../../tests/support/drivers/bridge.ts"
import { openOn } from "../../tests/support/stand-ins/pretend-windows.ts"
import { registerAppController } from "./app.channels.ts"
import { registerDialogController } from "./dialog.channels.ts"
import { registerThemeController, registerUserPrefsController } from "./machine-settings.channels.ts"
import { registerSystemNotificationController } from "./notifications.channels.ts"

vi.mock("../../platform/windows/window.ts", () => import("../../tests/support/stand-ins/pretend-windows.ts"))
vi.mock("../../platform/windows/message-box.ts")
vi.mock("../../platform/notifications.ts")
// Only networkInterfaces is replaced; the rest of node:os stays real.
vi.mock("node:os", async (original) => ({ ...(await original()), networkInterfaces: vi.fn() }))
useFreshDataFolder()
registerAppController()
registerDialogController()
registerSystemNotificationController()
registerUserPrefsController()

/**
 * An automatic mock returns undefined; the true given here stands for a notification that was
 * shown.
 */
const shown = vi.mocked(showNotification).mockResolvedValue(true)
const lastShown = () => shown.mock.lastCall![0]

test.each([
  ["/dashboard", true],
  ["/dashboard?alerts=open", true],
  ["/dashboard/settings?subTab=admin", true],
  ["/dashboardx", false],
  ["/dashboard/a#b", false],
  ["/pos", false],
])(
  "a click on a notification for %s brings its window forward; it navigates: %s",
  async (route, navigates) => {
    const window = Object.assign(openOn("/dashboard"), { isMinimized: true })
    expect(await askFrom(window, "notifications:show", { title: "Alerta", body: "", route })).toEqual({
      shown: true,
    })
    lastShown().onClick?.()
    await window.close()
    // The window is gone by now: this late click must neither throw nor navigate a second time.
    lastShown().onClick?.()
    expect(window.isMinimized).toBe(false)
    expect(window.told).toEqual(navigates ? [["notifications:navigate", route]] : [])
  },
)

test("a notification needs a title, and its texts are trimmed and cut", async () => {
  for (const request of [undefined, "Alerta", { title: "  " }, { title: 5 }])
    expect(await ask("notifications:show", request as never)).toEqual({ shown: false })
  // Trimming comes before cutting, and the cut counts code points: the a and 119 receipts make
  // 120, though each receipt takes two UTF-16 units. A body that is no string becomes empty.
  await ask("notifications:show", { title: ` a${"🧾".repeat(200)}`, body: 7 as never })
  expect(lastShown()).toMatchObject({ title: `a${"🧾".repeat(119)}`, body: "" })
})

// Fractions are cut off, numeric text is read as a number, and the result stays between 0 and 999;
// what is no number gives 0.
test.each([
  [3.7, 3],
  [1500, 999],
  ["8", 8],
  [-2, 0],
  ["x", 0],
])("the badge for %j is %i", async (count, badge) => {
  await ask("notifications:set-badge", count as number)
  expect(setBadgeCount).toHaveBeenLastCalledWith(badge)
})

test.each([
  ["error", "Error"],
  ["warning", "Advertencia"],
  [undefined, "Información"],
] as const)("an alert of type %s is titled %s", async (type, title) => {
  // No title is sent, so it follows from the type, and a missing type counts as info.
  await ask("dialog:alert", "Sin papel", type)
  expect(vi.mocked(showMessageBox).mock.lastCall![0]).toEqual({
    type: type ?? "info",
    title,
    message: "Sin papel",
  })
})

test("a question that a double click asks again is asked and answered once", async () => {
  // Empty objects will do as windows here, since standing questions are kept by the identity of
  // the window.
  const [till, dashboard] = [{}, {}]
  const { promise: answer, resolve: press } = Promise.withResolvers<number>()
  vi.mocked(showMessageBox).mockClear().mockReturnValue(answer)
  const asked = [till, till, dashboard].map((window) => askFrom(window, "dialog:confirm", "¿Archivar?"))
  // The till's second question is refused before a button is pressed, so it does not wait for a
  // box.
  expect(await asked[1]).toBe(false)
  // Both open boxes wait for this one promise, and 0 is the place of "Sí" among the buttons.
  press(0)
  expect(await Promise.all(asked)).toEqual([true, false, true])
  expect(await askFrom(till, "dialog:confirm", "¿Archivar?")).toBe(true)
  // One box for the till, one for the dashboard, and one for the till again, whose question no
  // longer stood once it was answered.
  expect(showMessageBox).toHaveBeenCalledTimes(3)
})

test("the machine describes itself, also without a network", async () => {
  const loopback = { address: "127.0.0.1", family: "IPv4", internal: true }
  const wired = { address: "192.0.2.7", family: "IPv4", internal: false }
  // Each request below takes the next of these results, so their order must match. In the first,
  // the internal address and the IPv6 one are passed over.
  vi.mocked(networkInterfaces)
    .mockReturnValueOnce({ lo: [loopback], eth0: [{ ...wired, family: "IPv6" }, wired] } as never)
    .mockReturnValueOnce({ lo: [loopback] } as never)
    .mockImplementationOnce(() => {
      throw new Error("sin permiso")
    })
  expect(await ask("app:get-system-info")).toMatchObject({ ipv4: "192.0.2.7", platform: process.platform })
  expect(await ask("app:get-system-info")).toMatchObject({ ipv4: "No disponible" })
  // The failure costs the hostname as well as the address, but the request still succeeds and
  // names the architecture.
  expect(await ask("app:get-system-info")).toMatchObject({
    ipv4: "Error",
    hostname: "Error",
    arch: process.arch,
  })
})

test("colour mode and preferences take only what they can keep", async () => {
  registerThemeController()
  await ask("theme:set", "dark")
  // A refused mode must leave the stored one alone: the next question still finds dark.
  expect(await ask("theme:set", "White" as never)).toMatchObject({ success: false })
  expect(await ask("theme:get")).toEqual({ success: true, payload: { color_mode: "dark" } })
  await ask("user-prefs:set", "rows::1", 5)
  await ask("user-prefs:set", "", 5)
  // The number comes back as text, and nothing is kept under an empty key.
  expect([await ask("user-prefs:get", "rows::1"), await ask("user-prefs:get", "")]).toEqual(["5", null])
})
