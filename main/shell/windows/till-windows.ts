import { type BusinessMode, resolvePosMode } from "../../../common/access/profile.ts"
import { getSetting, removeSetting, setSetting } from "../../../platform/storage/settings-store.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { getToken } from "../../identity/stored-session.ts"
import { claimsOf, isTokenOver } from "../../identity/tokens.ts"
import { getActivePosMode, hasSalesWindows } from "./active-pos-mode.ts"
import { isAlive } from "./child-windows.ts"
import { CountedWindows } from "./counted-windows.ts"
import { createDashboardWindow, createPosWindow, createRestaurantPosWindow } from "./main-windows.ts"
import { replaceWindows } from "./window-swap.ts"

const MAX_POS_WINDOWS = 5

export const posWindows = new CountedWindows("P.O.S.", MAX_POS_WINDOWS)

const createTill = (mode: BusinessMode, editTicketId?: number, agentOrderId?: number) =>
  mode === "restaurant"
    ? createRestaurantPosWindow(editTicketId)
    : createPosWindow(editTicketId, agentOrderId)

export function openTill({
  editTicketId,
  agentOrderId,
}: {
  editTicketId?: number
  agentOrderId?: number
} = {}) {
  const mode = getActivePosMode()
  if (!hasSalesWindows(mode)) return { success: false, message: "POS no disponible para prestamistas" }
  if (agentOrderId && mode === "restaurant" && !posWindows.isFull) {
    const message = "Llevar un pedido del agente al POS solo está disponible en el POS de tienda."
    return { success: false, message }
  }
  return posWindows.open(() => createTill(mode, editTicketId, agentOrderId))
}

/** Who last began at a till on this machine, and of which kind it was. */
const USUAL_TILL = "usual_till"

/** The kind of till at which whoever is signed in began the last time, if any. */
function readUsualTill(): BusinessMode | undefined {
  const { userId, mode } = Object(getSetting(USUAL_TILL))
  const token = getToken()
  if (userId !== undefined && userId === claimsOf(token).user_id && !isTokenOver(token))
    return resolvePosMode(mode)
}

/** A till that is open before its cashier's dashboard could ask for it. */
let early: { till: AppWindow; mode: BusinessMode } | undefined

/**
 * Opens the dashboard in the place of all windows, and beside it the till of whoever began at one the last time: else
 * a cashier would wait for the one and then for the other.
 */
export async function openWorkplace(): Promise<void> {
  let dashboard!: AppWindow
  await replaceWindows(() => {
    dashboard = createDashboardWindow()
  })
  // Only now: a dashboard takes all tills along when it closes. After a double click this one has closed already.
  const mode = readUsualTill()
  if (!mode || dashboard.isDestroyed) return
  posWindows.open(() => {
    const till = createTill(mode)
    early = { till, mode }
    // Whichever stands last would lie on top.
    Promise.all([dashboard.opened, till.opened]).then(
      () => till.focus(),
      () => {},
    )
    return till
  })
}

/** A dashboard knows whoever has arrived, and says whether they begin at a till: one that is open early stays or goes. */
export function arriveAt(beginsAtTill: boolean) {
  const mode = getActivePosMode()
  const opened = early
  early = undefined
  if (isAlive(opened?.till)) {
    if (beginsAtTill && opened.mode === mode) return { success: true }
    void opened.till.close()
  }
  const reply = beginsAtTill ? openTill() : { success: true }
  // Only now, and only what is new: a full disk must not keep a cashier from her till.
  const { user_id: userId } = claimsOf(getToken())
  if (beginsAtTill) setSetting(USUAL_TILL, { userId, mode })
  else if (Object(getSetting(USUAL_TILL)).userId === userId) removeSetting(USUAL_TILL)
  return reply
}
