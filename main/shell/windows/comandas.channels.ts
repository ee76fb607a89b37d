import type { AppWindow } from "../../../platform/windows/window.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { getActivePosMode, hasSalesWindows } from "./active-pos-mode.ts"
import { createComandasWindow, isAlive } from "./child-windows.ts"

/** A kitchen has one board of orders. */
let board: AppWindow | undefined
/** The business whose kitchen had its board when its owner stepped into a branch. */
let interrupted: number | undefined

/** Call it before the tills close for another business. */
export function noteBoardOf(companyId: number | undefined): void {
  if (isAlive(board)) interrupted = companyId
}

/** Nobody in the kitchen would notice that its board is gone, so it comes back with its business. */
export function bringBoardBack(companyId: number | undefined): void {
  if (interrupted === undefined || interrupted !== companyId) return
  interrupted = undefined
  board = createComandasWindow()
}

export function registerComandasWindowController(): void {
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
