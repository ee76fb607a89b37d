import { getCurrentUserOrNull } from "../../identity/acting-user.ts"
import { type Actor, OFFLINE_ACTOR } from "../../treasury/accounts/ledger.ts"

/** The acting user as the rows of a sale name their author. */
export function authorColumns() {
  const user = getCurrentUserOrNull()
  return { created_by: user?.full_name ?? null, created_by_id: user?.user_id ?? null }
}

/** The movements of banks and wallets must name somebody. */
export const ledgerActor = (): Actor => getCurrentUserOrNull() ?? OFFLINE_ACTOR
