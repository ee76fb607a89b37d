import { randomUUID } from "node:crypto"
import { BusinessError } from "../../../common/business-error.ts"
import type { MoneySourceType } from "../../../common/enumerations.ts"
import type { Tx } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { changeBalance, type LockedAccount, lockAccounts } from "../../treasury/accounts/accounts.ts"
import { writeFinancialMovement } from "../../treasury/accounts/ledger.ts"
import { getOrCreateCashRegisterForCurrentUser, moveCash } from "../../treasury/register/cash-register.ts"
import { notifyCashRegisterUpdate } from "../../treasury/register/register-updates.ts"

// How purchasing takes money out of an account and puts it back.

/** An account as a request names it. Cash is that of the acting user's own register, whatever the id. */
export interface NamedAccount {
  type: MoneySourceType
  id: number
}

const movingCash = new WeakSet<Tx>()

/** `inTransaction` for work that pays or refunds: where it moved a register, the windows are told after the commit. */
export async function inMoneyTransaction<Result>(work: (tx: Tx) => Promise<Result>): Promise<Result> {
  const [result, tx] = await inTransaction(async (tx) => [await work(tx), tx] as const)
  if (movingCash.has(tx)) notifyCashRegisterUpdate()
  return result
}

/** Finds an account that was locked; undefined for one that does not exist or is archived. */
export type AccountFinder = (named: NamedAccount) => LockedAccount | undefined

/** Locks all the accounts of an operation at once. */
export async function lockNamedAccounts(tx: Tx, named: readonly NamedAccount[]): Promise<AccountFinder> {
  const inCash = named.some(({ type }) => type === "cash_register")
  const registerId = inCash ? (await getOrCreateCashRegisterForCurrentUser(tx)).id : 0
  if (inCash) movingCash.add(tx)
  const idOf = ({ type, id }: NamedAccount) => (type === "cash_register" ? registerId : id)
  const locked = await lockAccounts(
    tx,
    named.map((account) => ({ type: account.type, id: idOf(account) })),
  )
  return (wanted) =>
    locked.find(({ type, id, isArchived }) => type === wanted.type && id === idOf(wanted) && !isArchived)
}

const TOO_LITTLE = {
  wallet: "Saldo insuficiente en la billetera",
  bank: "Saldo insuficiente en el banco",
  cash_register: "Saldo insuficiente en la caja registradora",
}

/** Lowers the balance, to 0 at the least; the row in the account's log is the caller's matter. */
export async function debit(tx: Tx, account: LockedAccount, amount: number): Promise<void> {
  // What is left, not what was read: earlier payments of the same batch may have drawn on the account.
  const left = await changeBalance(tx, account, -amount)
  if (left! < 0) throw new BusinessError(TOO_LITTLE[account.type])
}

const NO_DESTINATION = {
  wallet: "Billetera de reembolso no encontrada",
  bank: "Banco de reembolso no encontrado",
  cash_register: "Caja de reembolso no encontrada",
}

export interface RefundEntry {
  amount: number
  description: string
}

/** Gives money back, with one row for each entry in the account's log. */
export async function refund(
  tx: Tx,
  findAccount: AccountFinder,
  destination: NamedAccount,
  entries: readonly RefundEntry[],
): Promise<void> {
  const account = findAccount(destination)
  if (!account) throw new BusinessError(NO_DESTINATION[destination.type])
  for (const entry of entries) {
    if (account.type === "cash_register") {
      await moveCash(tx, account.id, [
        { ...entry, movementType: "REFUND", direction: "IN", affectsBalance: true },
      ])
    } else {
      await changeBalance(tx, account, entry.amount)
      await writeFinancialMovement(
        tx,
        {
          ...entry,
          movementType: "INCOME",
          concept: "REFUND",
          destination: account,
          referenceCode: randomUUID(),
        },
        getCurrentUser(),
      )
    }
  }
}
