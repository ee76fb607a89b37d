import { clearCurrentUser } from "../identity/acting-user.ts"
import { removeToken } from "../identity/stored-session.ts"
import { renewJwtSecret } from "../identity/tokens.ts"

/** Once the users are those of another database, the id in an old token may be somebody else's. */
export function endAllSessions(): void {
  renewJwtSecret()
  removeToken()
  clearCurrentUser()
}
