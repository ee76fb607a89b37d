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

interface TillSubject {
  editTicketId?: number
  agentOrderId?: number
}

const createTill = (mode: BusinessMode, { editTicketId, agentOrderId }: TillSubject = {}) =>
  mode === "restaurant"
    ? createRestaurantPosWindow(editTicketId)
    : createPosWindow(editTicketId, agentOrderId)

export function openTill({ editTicketId, agentOrderId }: TillSubject = {}) {
  const mode = getActivePosMode()
  if (!hasSalesWindows(mode)) return { success: false, message: "POS no disponible para prestamistas" }
  if (agentOrderId && mode === "restaurant" && !posWindows.isFull) {
    const message = "Llevar un pedido del agente al POS solo está disponible en el POS de tienda."
    return { success: false, message }
  }
  const subject = { editTicketId, agentOrderId }
  return posWindows.openOnce(subject, () => createTill(mode, subject))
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

/** The till that opened by itself beside the dashboard. It is early until the dashboard knows who has arrived. */
let first: { till: AppWindow; mode: BusinessMode; isEarly: boolean } | undefined

const hasFirstTill = () => isAlive(first?.till)

/** With a dashboard it is early. */
const openFirstTill = (mode: BusinessMode, dashboard?: AppWindow) =>
  posWindows.open({}, () => {
    const till = createTill(mode)
    first = { till, mode, isEarly: dashboard !== undefined }
    // Whichever stands last would lie on top.
    if (dashboard)
      Promise.all([dashboard.opened, till.opened]).then(
        () => till.focus(),
        () => {},
      )
    return till
  })

/**
 * Opens the dashboard in the place of all windows, and beside it the till of whoever began at one the last time: else
 * a cashier would wait for the one and then for the other.
 */
export async function openWorkplace(): Promise<void> {
  first = undefined
  let dashboard!: AppWindow
  await replaceWindows(() => {
    dashboard = createDashboardWindow()
  })
  // Only now: a dashboard takes all tills along when it closes. After a double click this one has closed already. And
  // where an old window was slow to close, the new dashboard has asked for its till itself by now.
  const mode = readUsualTill()
  if (mode && !dashboard.isDestroyed && !hasFirstTill()) openFirstTill(mode, dashboard)
}

/**
 * A dashboard knows whoever has arrived, and says whether they begin at a till: one that is open early stays or goes. It
 * says so again after it was loaded anew, when they may be selling already.
 */
export function arriveAt(beginsAtTill: boolean) {
  const mode = getActivePosMode()
  if (isAlive(first?.till)) {
    const { till, isEarly } = first
    first.isEarly = false
    if (beginsAtTill && first.mode === mode) return { success: true }
    if (isEarly) void till.close()
  }
  const reply = beginsAtTill && hasSalesWindows(mode) ? openFirstTill(mode) : { success: true }
  // Only now, and only what is new: a full disk must not keep a cashier from her till.
  const { user_id: userId } = claimsOf(getToken())
  if (beginsAtTill) setSetting(USUAL_TILL, { userId, mode })
  else if (Object(getSetting(USUAL_TILL)).userId === userId) removeSetting(USUAL_TILL)
  return reply
}
