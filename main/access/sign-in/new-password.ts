import { endOtherSessions } from "../../identity/ended-sessions.ts"
import { broadcast } from "../../service-access/bridge/channels.ts"

/** Signs the account out everywhere else. Other machines notice with their next request. */
export function askForNewPassword(userId: number): void {
  if (endOtherSessions(userId)) broadcast("auth:session-ended")
}
