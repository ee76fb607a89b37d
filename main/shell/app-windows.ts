import { PAGE_ORIGIN } from "../../platform/browser.ts"
import { createWindow, type WindowOptions } from "../../platform/window.ts"
import { windowBridge } from "../service-access/channels.ts"

/** Opens a window on a route of the screens, with the bridge in it. */
export const openAppWindow = (route: string, options: Omit<WindowOptions, "url" | "bridge">) =>
  createWindow({ ...options, url: `${PAGE_ORIGIN}/#${route}`, bridge: windowBridge })
