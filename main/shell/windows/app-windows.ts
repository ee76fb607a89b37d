import { PAGE_ORIGIN } from "../../../platform/windows/browser.ts"
import { type AppWindow, createWindow, type WindowOptions } from "../../../platform/windows/window.ts"
import { windowBridge } from "../../service-access/bridge/channels.ts"

export type WindowTraits = Omit<WindowOptions, "url" | "bridge">

/** Opens a window on a route of the screens, with the bridge in it. */
export const openAppWindow = (route: string, traits: WindowTraits) =>
  createWindow({ ...traits, url: `${PAGE_ORIGIN}/#${route}`, bridge: windowBridge })

/** The route that a window shows, query included. */
export const routeOf = (window: AppWindow) => new URL(window.url).hash.slice(1)

export type RouteParameters = Record<string, string | number | null | undefined>

/** A route with those of its parameters that have a value. */
export function withQuery(path: string, parameters: RouteParameters) {
  const query = Object.entries(parameters)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([name, value]) => `${name}=${encodeURIComponent(String(value).toWellFormed())}`)
  return query.length ? `${path}?${query.join("&")}` : path
}
