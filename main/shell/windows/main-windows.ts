import { isDevelopment } from "../../../platform/lifecycle.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { sendTo } from "../../service-access/bridge/channels.ts"
import { openAppWindow, withQuery } from "./app-windows.ts"
import { closeAllChildWindows } from "./child-window-registry.ts"

const fixed = (width: number, height: number) => ({ width, height, resizable: false })

/** The start window: its screen asks which window comes next. */
export const createMainWindow = () => openAppWindow("/", fixed(620, 420))

/** Its page takes far longer to load than the caller takes to register the boot's channels. */
export function createBootWindow(): AppWindow {
  const window = openAppWindow("/boot", fixed(720, 520))
  attachWebContentsLoggers(window)
  return window
}

/** A boot that fails has no other witness. */
function attachWebContentsLoggers(window: AppWindow): void {
  window.on("crashed", ({ reason, exitCode }) =>
    console.error("[bootWindow] render-process-gone:", reason, exitCode),
  )
  window.on("load-failed", ({ code, url }) =>
    console.error(`[bootWindow] did-fail-load [${code}] La página no cargó (${url})`),
  )
  window.on("console", ({ level, text, source, line }) => {
    if (level === "warning" || level === "error")
      console.error(`[bootWindow:${level}] ${text} (${source}:${line})`)
  })
}

export const createLoginWindow = () => openAppWindow("/login", fixed(470, 670))

export const createCloudAuthWindow = () => openAppWindow("/cloud-auth", fixed(470, 670))

export const createSetupWindow = (route = "/setup") =>
  openAppWindow(route.startsWith("/") ? route : `/${route}`, fixed(560, 840))

/** Accounts are made in the cloud entry, which has the form for it. */
export const createSignUpWindow = () =>
  openAppWindow("/cloud-auth", { width: 900, height: 600, minWidth: 900, minHeight: 600 })

const WORKPLACE = { width: 1200, height: 800, maximized: true }

export function createDashboardWindow(): AppWindow {
  const traits = { ...WORKPLACE, minWidth: 1024, minHeight: 640, developer: isDevelopment() }
  return openAppWindow("/dashboard", traits).once("closed", closeAllChildWindows)
}

export const createPosWindow = (editTicketId?: number, agentOrderId?: number) =>
  createTillWindow(withQuery("/pos", { editTicket: editTicketId, agentOrder: agentOrderId }))

export const createRestaurantPosWindow = (editTicketId?: number) =>
  createTillWindow(withQuery("/pos-restaurant", { editTicket: editTicketId }))

function createTillWindow(route: string): AppWindow {
  const window = openAppWindow(route, { ...WORKPLACE, title: "Punto de venta · Tendalix" })
  // A key that is held down prints one ticket, not a roll of them.
  void window.swallowKey({ key: "f12" }, ({ repeat }) => repeat || sendTo(window, "pos:print-last"))
  return window
}
