import type { AuthInitResult } from "../../../common/access/entry.ts"
import type { AppMode } from "../../../common/machine/app-mode.ts"
import { countOwners } from "../../access/sign-in/first-owner.ts"
import { clearCurrentUser } from "../../identity/acting-user.ts"
import { getToken, removeToken } from "../../identity/stored-session.ts"
import { isTokenValid, setSessionFromToken } from "../../identity/tokens.ts"
import { getAppMode, getCloudApiUrl, setAppMode } from "../../service-access/machine/machine-settings.ts"
import { isBundledInUse, startBundledPostgres } from "../boot/bundled-postgres.ts"

/** What the way in and out needs of the desktop shell. */
export interface EntryShell {
  /** Runs a swap of windows, in which closing the last one does not end the application. */
  runAuthWindowTransition<T>(swap: () => T | Promise<T>): Promise<T>
  closeAllWindows(): unknown
  /** All but the dashboard. */
  closeAllChildWindows(): unknown
  createLoginWindow(): unknown
  createDashboardWindow(): unknown
  createSetupWindow(route?: string): unknown
  createSignUpWindow(): unknown
  createCloudAuthWindow(): unknown
  /** Prepares the database, starts the REST server and opens the window that comes next. */
  applyServerMode(): Promise<{ success: boolean }>
  /** Starts what runs in the background in that mode, and stops the rest. */
  runServicesOf(mode: AppMode): unknown
}

/** Opens the window that this installation begins with and says which. */
export async function openFirstWindow(shell: EntryShell): Promise<AuthInitResult> {
  const mode = getAppMode()
  if (!mode && (await hasOwner())) {
    const { success } = await shell.applyServerMode()
    return { redirect: success ? "login" : "mode-select" }
  }
  const open = (redirect: AuthInitResult["redirect"], createWindow: () => unknown) =>
    swapWindows(shell, createWindow).then(() => ({ redirect }))

  if (mode === "server") {
    if ((await countOwners()) === 0) return open("setup", () => shell.createSetupWindow("/setup"))
    const token = getToken()
    if (token && (await isTokenValid(token))) {
      await setSessionFromToken(token)
      return open("dashboard", shell.createDashboardWindow)
    }
    if (token) removeToken()
    return open("login", shell.createLoginWindow)
  }
  // The token of another server can only be judged there; a stale one is refused on the first request.
  if (mode && getToken()) return open("dashboard", shell.createDashboardWindow)
  if (mode === "client") return open("login", shell.createLoginWindow)
  if (!mode) {
    if (!getCloudApiUrl()) return open("mode-select", () => shell.createSetupWindow("/mode-select"))
    setAppMode("cloud")
    await shell.runServicesOf("cloud")
  }
  return open("cloud-auth", shell.createCloudAuthWindow)
}

/** An installation that lost its mode is known by the owner in its database. */
async function hasOwner(): Promise<boolean> {
  try {
    if (await isBundledInUse()) await startBundledPostgres()
    return (await countOwners()) > 0
  } catch {
    // A new installation has no database yet.
    return false
  }
}

export async function signOut(shell: EntryShell): Promise<void> {
  removeToken()
  clearCurrentUser()
  const unowned = getAppMode() === "server" && (await countOwners()) === 0
  await swapWindows(shell, unowned ? () => shell.createSetupWindow("/setup") : shell.createLoginWindow)
}

/** In one step: of two swaps at once, as a double click asks for, the second closes the window of the first. */
export const swapWindows = (shell: EntryShell, createWindow: () => unknown) =>
  shell.runAuthWindowTransition(async () => {
    await Promise.all([shell.closeAllWindows(), createWindow()])
  })
