import { bridge } from "../bridge.ts"
import { readStored, removeStored, writeStored } from "../window-storage.ts"
import { clearPersistedQueryCache } from "./query-snapshot.ts"

const ENDED_KEY = "session-ended-at"
const TOLD_FOR_MS = 24 * 60 * 60 * 1000

/** For the way in, which says why it is there. */
export const hasSessionEnded = () => Date.now() - Number(readStored(ENDED_KEY)) < TOLD_FOR_MS
export const forgetSessionEnd = () => removeStored(ENDED_KEY)

const leaving = new Set<() => void>()

/** Runs in every window when the session has ended by itself, before the windows close. */
export function onSessionEnd(listener: () => void) {
  leaving.add(listener)
}

let isLoggingOut = false

/** The session has ended: the back end forgets it, closes every window and opens the way in. */
const leave = async () => {
  if (isLoggingOut) return
  isLoggingOut = true
  writeStored(ENDED_KEY, String(Date.now()))
  for (const listener of leaving) listener()
  clearPersistedQueryCache()
  try {
    await bridge().auth.logout()
  } catch {
    await bridge()
      .auth.removeToken()
      .catch(() => {})
    window.location.replace("#/")
    window.location.reload()
  } finally {
    isLoggingOut = false
  }
}

/** For the window that notices the end: the others must hear of it before they are closed. */
export const forceLogout = () => {
  if (!isLoggingOut) bridge().auth.tellSessionEnded()
  return leave()
}

export const followSessionEnd = () => window.api?.auth.onSessionEnded(leave)
