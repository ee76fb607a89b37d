import type { ActionReply } from "../../../bridge/lines.ts"
import type { AppMode } from "../../../common/machine/app-mode.ts"
import { countOwners } from "../../access/sign-in/first-owner.ts"
import { clearCurrentUser } from "../../identity/acting-user.ts"
import { removeToken, setToken } from "../../identity/stored-session.ts"
import { broadcast } from "../../service-access/bridge/channels.ts"
import { clearAppMode, setAppMode, setServerUrl } from "../../service-access/machine/machine-settings.ts"
import { startHttpServer, stopHttpServer } from "../server/http-server.ts"
import {
  createCloudAuthWindow,
  createDashboardWindow,
  createLoginWindow,
  createSetupWindow,
} from "../windows/main-windows.ts"
import { closeAllWindows, replaceWindows, runAuthWindowTransition } from "../windows/window-swap.ts"
import { runServicesOf } from "./mode-services.ts"
import { bootServer } from "./server-boot.ts"

const done = { success: true }

/**
 * The windows keep what they hold for the business that they were opened for. Its server may well stay: an owner who
 * steps into a branch leaves none. The event keeps the name by which screens of an earlier version hear it.
 */
export const tellBusinessIsLeft = () => broadcast("config:server-left")

/** The session ends first: its token would otherwise travel, in the clear, to whichever server comes next. */
async function leaveMode(): Promise<void> {
  tellBusinessIsLeft()
  removeToken()
  clearCurrentUser()
  await runServicesOf(null)
}

const showModeSelection = () => replaceWindows(() => createSetupWindow("/mode-select"))

async function enterMode(mode: AppMode, createWindow: () => unknown): Promise<ActionReply> {
  setAppMode(mode)
  await runServicesOf(mode)
  await replaceWindows(createWindow)
  return done
}

export const applyClientMode = (serverUrl: string) =>
  runAuthWindowTransition(async () => {
    await leaveMode()
    await stopHttpServer()
    setServerUrl(serverUrl)
    return enterMode("client", createLoginWindow)
  })

export const applyCloudMode = () =>
  runAuthWindowTransition(async () => {
    await leaveMode()
    return enterMode("cloud", createCloudAuthWindow)
  })

/**
 * The old windows go first: they would send the new token to the old server, whose refusal signs out. `onEntered` runs
 * in the same breath in which the mode is stored; the old server, which can take seconds to stop, comes after both.
 */
export const enterCloudSession = (token: string, onEntered = () => {}) =>
  runAuthWindowTransition(async () => {
    await closeAllWindows()
    await leaveMode()
    setToken(token)
    setAppMode("cloud")
    onEntered()
    await stopHttpServer()
    return enterMode("cloud", createDashboardWindow)
  })

export const backToModeSelect = () =>
  runAuthWindowTransition(async () => {
    await leaveMode()
    clearAppMode()
    await showModeSelection()
    return done
  })

let switchingToServer: Promise<ActionReply> | undefined

/** A second request, such as that of a double click, joins the boot that runs. */
export function applyServerMode(): Promise<ActionReply> {
  switchingToServer ??= runAuthWindowTransition(switchToServer).finally(() => {
    switchingToServer = undefined
  })
  return switchingToServer
}

async function switchToServer(): Promise<ActionReply> {
  await leaveMode()
  setAppMode("server")
  await stopHttpServer()
  await closeAllWindows()
  if ((await bootServer()) === "aborted") {
    clearAppMode()
    await showModeSelection()
    return { success: false, message: "Boot cancelado por el usuario." }
  }
  startHttpServer()
  try {
    const owners = await countOwners()
    return await enterMode("server", owners === 0 ? createSetupWindow : createLoginWindow)
  } catch (error) {
    const { message } = error as Error
    console.error("[apply-server-mode] post-boot falló:", message)
    await showModeSelection()
    return { success: false, message }
  }
}
