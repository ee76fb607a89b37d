import { bridge } from "../shell/bridge.ts"
import { forgetSessionEnd } from "../shell/http/force-logout.ts"

/**
 * Takes whoever was let in to the dashboard, which comes last: it closes this window. The next sign-in offers the
 * account as it was typed: a new owner who made a slip in her address knows no other.
 */
export async function enter(account: string, token: string): Promise<void> {
  const { auth } = bridge()
  await auth.setToken(token)
  forgetSessionEnd()
  // Nobody is kept out because it can't be stored.
  await auth.rememberAccount(account).catch(() => {})
  await auth.openDashboard()
}
