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

/** Stands in each token, so that one from before a new password can be told. Clocks err, a count doesn't. */
export const countPasswordChanges = (userId: number): number => readAll()[userId]?.count ?? 0

/** Whether a session of `userId`, opened after so many changes of the password, still holds. */
export function isSessionOpen(userId: number, count: number, session: string | undefined): boolean {
  const latest = readAll()[userId]
  if (latest === undefined || latest.count === count) return true
  return session !== undefined && latest.session === session
}

/** The account has a new password: every session goes but the one that set it. Tells whether this machine's is among them. */
export function endOtherSessions(userId: number): boolean {
  const user = getCurrentUserOrNull()
  const session = user?.user_id === userId ? user.session : undefined
  known = { ...readAll(), [userId]: { count: countPasswordChanges(userId) + 1, session } }
  setSetting(SETTING, known)
  // What this machine's windows ask of it directly carries no token.
  return clearOtherSession(userId, session)
}
