import { bridge } from "../bridge.ts"
import { clearPersistedQueryCache } from "./query-snapshot.ts"

let isLoggingOut = false

/** The session has ended: the back end forgets it, closes every window and opens the way in. */
export const forceLogout = async () => {
  if (isLoggingOut) return
  isLoggingOut = true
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
