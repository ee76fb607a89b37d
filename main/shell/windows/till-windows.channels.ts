import { handle } from "../../service-access/bridge/channels.ts"
import { getActivePosMode, hasSalesWindows, setActivePosMode } from "./active-pos-mode.ts"
import { CountedWindows } from "./counted-windows.ts"
import { createPosWindow, createRestaurantPosWindow } from "./main-windows.ts"

const MAX_POS_WINDOWS = 5

const posWindows = new CountedWindows("P.O.S.", MAX_POS_WINDOWS)

function openTill({ editTicketId, agentOrderId }: { editTicketId?: number; agentOrderId?: number } = {}) {
  const mode = getActivePosMode()
  if (!hasSalesWindows(mode)) return { success: false, message: "POS no disponible para prestamistas" }
  if (agentOrderId && mode === "restaurant" && !posWindows.isFull) {
    const message = "Llevar un pedido del agente al POS solo está disponible en el POS de tienda."
    return { success: false, message }
  }
  return posWindows.open(() =>
    mode === "restaurant"
      ? createRestaurantPosWindow(editTicketId)
      : createPosWindow(editTicketId, agentOrderId),
  )
}

/** Anybody may open a window: what it shows and does is checked request by request. */
export function registerTillWindowChannels(): void {
  handle("pos:open-window", { access: "public", run: ([wanted]) => openTill(wanted) })
  handle("pos:set-mode", { access: "public", run: ([mode]) => ({ mode: setActivePosMode(mode) }) })
  handle("pos:get-window-count", { access: "public", run: () => posWindows.usage })
}
