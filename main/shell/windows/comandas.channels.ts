/*
 * Answers a request for the kitchen's board by showing the one that is still alive or by creating
 * one, once the active till mode allows it. The reference outlives the request, so a board closed
 * meanwhile fails isAlive and is replaced.
 */
import type { AppWindow } from "../../../platform/windows/window.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { getActivePosMode, hasSalesWindows } from "./active-pos-mode.ts"
import { createComandasWindow, isAlive } from "./child-windows.ts"

/** A kitchen has one board of orders. */
export function registerComandasWindowController(): void {
  let board: AppWindow | undefined
  handle("comandas:open-window", {
    access: "signed-in",
    run: () => {
      if (!hasSalesWindows(getActivePosMode()))
        return { success: false, message: "Comandas no disponible para prestamistas" }
      if (isAlive(board)) {
        void board.show()
        return { success: true, reused: true }
      }
      board = createComandasWindow()
      return { success: true, reused: false }
    },
  })
}
