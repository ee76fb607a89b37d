import { endOtherSessions } from "../../identity/ended-sessions.ts"
import { broadcast } from "../../service-access/bridge/channels.ts"

/** Wherever else the account is open, it asks for the new password. Other machines hear of it with their next request. */
export function askForNewPassword(userId: number): void {
  if (endOtherSessions(userId)) broadcast("auth:session-ended")
}
