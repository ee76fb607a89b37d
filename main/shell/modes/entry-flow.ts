import type { AuthInitResult } from "../../../common/access/entry.ts"
import { countOwners } from "../../access/sign-in/first-owner.ts"
import { clearCurrentUser } from "../../identity/acting-user.ts"
import { getToken, removeToken } from "../../identity/stored-session.ts"
import { isTokenOver, isTokenValid, setSessionFromToken } from "../../identity/tokens.ts"
import { lanFetchClassified } from "../../service-access/lan/lan-client.ts"
import { getAppMode, getCloudApiUrl, setAppMode } from "../../service-access/machine/machine-settings.ts"
import { startBundledInUse } from "../boot/bundled-postgres.ts"
import { createCloudAuthWindow, createLoginWindow, createSetupWindow } from "../windows/main-windows.ts"
import { openWorkplace } from "../windows/till-windows.ts"
import { replaceWindows } from "../windows/window-swap.ts"
import { runServicesOf } from "./mode-services.ts"
import { applyServerMode } from "./mode-switches.ts"

/** Opens the window that this installation begins with and says which. */
export async function openFirstWindow(): Promise<AuthInitResult> {
  const mode = getAppMode()
  if (!mode && (await hasOwner())) {
    const { success } = await applyServerMode()
    return { redirect: success ? "login" : "mode-select" }
  }
  const open = (redirect: AuthInitResult["redirect"], createWindow: () => unknown) =>
    replaceWindows(createWindow).then(() => ({ redirect }))
  const goToWork = () => openWorkplace().then(() => ({ redirect: "dashboard" }) as const)

  if (mode === "server") {
    if ((await countOwners()) === 0) return open("setup", createSetupWindow)
    const token = getToken()
    if (token && (await isTokenValid(token))) {
      await setSessionFromToken(token)
      return goToWork()
    }
    if (token) removeToken()
    return open("login", createLoginWindow)
  }
  // The token of another server can only be judged there; a stale one is refused on the first request.
  if (mode && getToken()) return goToWork()
  if (mode === "client") return open("login", createLoginWindow)
  if (!mode) {
    if (!getCloudApiUrl()) return open("mode-select", () => createSetupWindow("/mode-select"))
    setAppMode("cloud")
    await runServicesOf("cloud")
  }
  return open("cloud-auth", createCloudAuthWindow)
}

/** Nobody waits longer than this for a server that is away. */
const ANSWER_LIMIT_MS = 1000

/**
 * Most sessions end at night, and the first request of a window that is of no use then would tell. The server is asked,
 * since this machine's clock may be wrong; while it is away a till goes on with the session that it has.
 */
export async function forgetEndedSession(): Promise<void> {
  if (getAppMode() !== "client" || !isTokenOver(getToken())) return
  const { status } = await lanFetchClassified("GET", "/auth/profile", undefined, {
    timeoutMs: ANSWER_LIMIT_MS,
  })
  if (status === 401) removeToken()
}

/** An installation that lost its mode is known by the owner in its database. */
async function hasOwner(): Promise<boolean> {
  try {
    await startBundledInUse()
    return (await countOwners()) > 0
  } catch {
    // A new installation has no database yet.
    return false
  }
}

let leaving: Promise<void> | undefined

/** When a session ends, every window says so at once: one way in is enough. */
export function signOut(): Promise<void> {
  leaving ??= leave().finally(() => {
    leaving = undefined
  })
  return leaving
}

async function leave(): Promise<void> {
  removeToken()
  clearCurrentUser()
  const unowned = getAppMode() === "server" && (await countOwners()) === 0
  await replaceWindows(unowned ? createSetupWindow : createLoginWindow)
}
