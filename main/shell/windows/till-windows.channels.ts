import { handle } from "../../service-access/bridge/channels.ts"
import { setActivePosMode } from "./active-pos-mode.ts"
import { arriveAt, openTill, posWindows } from "./till-windows.ts"

/** Anybody may open a window: what it shows and does is checked request by request. */
export function registerTillWindowChannels(): void {
  handle("pos:open-window", { access: "public", run: ([wanted]) => openTill(wanted) })
  handle("pos:arrive", { access: "public", run: ([beginsAtTill]) => arriveAt(beginsAtTill) })
  handle("pos:set-mode", { access: "public", run: ([mode]) => ({ mode: setActivePosMode(mode) }) })
  handle("pos:get-window-count", { access: "public", run: () => posWindows.usage })
}
