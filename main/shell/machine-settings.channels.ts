import { setDarkMode } from "../../platform/window.ts"
import { handle } from "../service-access/channels.ts"
import {
  getAppMode,
  getCloudApiUrl,
  getColorMode,
  getEffectiveApiUrl,
  getServerUrl,
  getUserPref,
  setColorMode,
  setUserPref,
} from "./machine-settings.ts"

/** Where this installation works; every window asks before anybody has signed in. */
export function registerConfigController() {
  handle("config:get-mode", { access: "public", run: getAppMode })
  handle("config:get-server-url", { access: "public", run: getServerUrl })
  handle("config:get-cloud-api-url", { access: "public", run: getCloudApiUrl })
  handle("config:get-effective-url", { access: "public", run: getEffectiveApiUrl })
}

export function registerThemeController() {
  setDarkMode(getColorMode() === "dark")
  handle("theme:get", {
    access: "public",
    run: () => ({ success: true, payload: { color_mode: getColorMode() } }),
  })
  handle("theme:set", {
    access: "public",
    run: ([mode]) => {
      if (mode !== "white" && mode !== "dark")
        return { success: false, message: 'El modo de color debe ser "white" o "dark"' }
      setColorMode(mode)
      setDarkMode(mode === "dark")
      return { success: true }
    },
  })
}

/** Screens make up the keys, so a key may be anything that a window can send. */
const isKey = (key: unknown) => typeof key === "string" && key !== ""

export function registerUserPrefsController() {
  handle("user-prefs:get", { access: "public", run: ([key]) => (isKey(key) ? getUserPref(key) : null) })
  handle("user-prefs:set", {
    access: "public",
    run: ([key, value]) => {
      if (isKey(key)) setUserPref(key, String(value))
    },
  })
}
