import type { Tx } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { broadcast } from "../../service-access/bridge/channels.ts"
import { hasMovedCash } from "../accounts/ledger.ts"

/** After the commit: the windows read their register again. */
export const notifyCashRegisterUpdate = () => broadcast("cash-register:updated")

/** `inTransaction` for work that pays or gives back: where it moved cash, the windows are told after the commit. */
export async function inMoneyTransaction<Result>(work: (tx: Tx) => Promise<Result>): Promise<Result> {
  const [result, movedCash] = await inTransaction(async (tx) => [await work(tx), hasMovedCash(tx)] as const)
  if (movedCash) notifyCashRegisterUpdate()
  return result
}
