import { showErrorBox } from "../../../platform/windows/message-box.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { getActivePosMode, hasSalesWindows, setActivePosMode } from "./active-pos-mode.ts"
import { registerChildWindow } from "./child-window-registry.ts"
import { createPosWindow, createRestaurantPosWindow } from "./main-windows.ts"

const MAX_POS_WINDOWS = 5

const posWindows = new Set<AppWindow>()

function openTill({ editTicketId, agentOrderId }: { editTicketId?: number; agentOrderId?: number } = {}) {
  const mode = getActivePosMode()
  if (!hasSalesWindows(mode)) return { success: false, message: "POS no disponible para prestamistas" }
  if (posWindows.size >= MAX_POS_WINDOWS) {
    showErrorBox(
      "Límite de ventanas alcanzado",
      `No puedes abrir más de ${MAX_POS_WINDOWS} ventanas de P.O.S. simultáneamente.\nCierra una ventana existente para abrir una nueva.`,
    ).catch((error) => console.error("[pos:open-window]", error))
    return { success: false, message: "Max windows reached" }
  }
  if (agentOrderId && mode === "restaurant") {
    const message = "Llevar un pedido del agente al POS solo está disponible en el POS de tienda."
    return { success: false, message }
  }
  const window =
    mode === "restaurant"
      ? createRestaurantPosWindow(editTicketId)
      : createPosWindow(editTicketId, agentOrderId)
  posWindows.add(registerChildWindow(window).once("closed", () => posWindows.delete(window)))
  return { success: true, windowCount: posWindows.size }
}

/** Anybody may open a window: what it shows and does is checked request by request. */
export function registerTillWindowChannels(): void {
  handle("pos:open-window", { access: "public", run: ([wanted]) => openTill(wanted) })
  handle("pos:set-mode", { access: "public", run: ([mode]) => ({ mode: setActivePosMode(mode) }) })
  handle("pos:get-window-count", {
    access: "public",
    run: () => ({ count: posWindows.size, max: MAX_POS_WINDOWS }),
  })
}
