/*
 * Lets windows read and change this machine's colour mode and stored preferences over the bridge.
 * A new colour mode is stored first, then applied to the platform, then broadcast, so a window
 * that reacts by asking again already gets the new value.
 */
import { setDarkMode } from "../../platform/windows/browser.ts"
import { broadcast, handle } from "../service-access/bridge/channels.ts"
import {
  getColorMode,
  getUserPref,
  setColorMode,
  setUserPref,
} from "../service-access/machine/machine-settings.ts"

export function registerThemeController() {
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
      broadcast("theme:changed", mode)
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
      // String() stores the number 5 as the text "5". An empty key, or one that isn't text, is
      // ignored without an error.
      if (isKey(key)) setUserPref(key, String(value))
    },
  })
}
