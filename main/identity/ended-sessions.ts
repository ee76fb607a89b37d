import { getSetting, setSetting } from "../../platform/storage/settings-store.ts"
import { clearOtherSession, getCurrentUserOrNull } from "./acting-user.ts"

const SETTING = "password_changes"

/** How often an account's password was changed, and the session that did so last. */
interface PasswordChanges {
  count: number
  session?: string
}

let known: Record<string, PasswordChanges> | undefined
const readAll = () => (known ??= (getSetting(SETTING) ?? {}) as Record<string, PasswordChanges>)

/**
 * Each token names the count of its day: a lower one than now means that the password was changed since. A time would
 * prove less, for clocks may be wrong.
 */
export const countPasswordChanges = (userId: number): number => readAll()[userId]?.count ?? 0

/** Whether a session still holds that was opened when the password of `userId` had been changed `count` times. */
export function isSessionOpen(userId: number, count: number, session: string | undefined): boolean {
  const latest = readAll()[userId]
  if (latest === undefined || latest.count === count) return true
  return session !== undefined && latest.session === session
}

/** Ends all sessions of an account but the one that set its new password. Answers whether this machine's was ended. */
export function endOtherSessions(userId: number): boolean {
  const user = getCurrentUserOrNull()
  const session = user?.user_id === userId ? user.session : undefined
  known = { ...readAll(), [userId]: { count: countPasswordChanges(userId) + 1, session } }
  setSetting(SETTING, known)
  // The windows of this machine send no token when they ask its back end directly.
  return clearOtherSession(userId, session)
}
