/*
 * Checks the settings of this machine in a data folder of their own: what a fresh one answers,
 * which modes count, which API address follows from each mode, and that preferences stay apart
 * from the machine's own keys.
 */
import { expect, test, vi } from "vitest"
import { getSetting, setSetting } from "../../platform/storage/settings-store.ts"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import {
  clearAppMode,
  getAppMode,
  getCloudApiUrl,
  getColorMode,
  getEffectiveApiUrl,
  getServerUrl,
  getUserPref,
  isValidAppMode,
  setAppMode,
  setColorMode,
  setServerUrl,
  setUserPref,
} from "../service-access/machine/machine-settings.ts"

useFreshDataFolder()

test("a fresh installation has no mode, no LAN server and no preferences", () => {
  expect([getAppMode(), getServerUrl(), getUserPref("view::1"), getColorMode()]).toEqual([
    null,
    null,
    null,
    "white",
  ])
})

test("only the three modes are modes", () => {
  expect(["server", "client", "cloud"].every(isValidAppMode)).toBe(true)
  // The array is refused too, although as a property key it would turn into the text "server".
  expect(["Server", "", " server", null, undefined, 1, ["server"]].some(isValidAppMode)).toBe(false)
})

test("the mode decides which REST API serves the windows", () => {
  vi.stubEnv("HTTP_SERVER_PORT", "4900")
  setServerUrl("http://192.0.2.10:3800")
  setAppMode("server")
  expect(getEffectiveApiUrl()).toBe("http://127.0.0.1:4900")
  setAppMode("client")
  expect(getEffectiveApiUrl()).toBe("http://192.0.2.10:3800")
  setAppMode("cloud")
  vi.stubEnv("TENDALIX_CLOUD_API_URL", "https://nube.example/")
  // The variable ends in a slash, and both answers come without it.
  expect([getEffectiveApiUrl(), getCloudApiUrl()]).toEqual(["https://nube.example", "https://nube.example"])
  clearAppMode()
  expect(getAppMode()).toBeNull()
  // Forgetting the mode leaves the server's address in place.
  expect(getServerUrl()).toBe("http://192.0.2.10:3800")
})

test("preferences keep any text under any key and never touch the machine's own settings", () => {
  setColorMode("dark")
  setSetting("token", "secret")
  // Empty text is a stored value, not the null of a key that was never set.
  setUserPref("color_mode", "")
  setUserPref("token", "x")
  expect(getUserPref("color_mode")).toBe("")
  expect(getColorMode()).toBe("dark")
  expect(getSetting("token")).toBe("secret")
})
