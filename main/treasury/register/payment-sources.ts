import type { MoneySourceType } from "../../../common/enumerations.ts"
import type { PaymentSources } from "../../../common/treasury/payment-sources.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { readId } from "../../service-access/rest/request-values.ts"
import { type LockedAccount, lockAccounts } from "../accounts/accounts.ts"
import {
  getCashRegisterBalance,
  getOrCreateCashRegisterForCurrentUser,
  registerLabel,
} from "./cash-register.ts"

/** The banks or the wallets that are in use, by name. */
export const selectActiveAccounts = (table: "banks" | "wallets") =>
  getDataSource()
    .selectFrom(table as "banks")
    .select(["id", "name", "balance"])
    .where("is_archived", "=", false)
    .orderBy("name")
    .orderBy("id")

/** A business may hold several accounts at one bank. */
export const bankLabel = (name: string, accountNumber: string) => `${name} - ${accountNumber}`

export async function listPaymentSources(): Promise<PaymentSources> {
  const [wallets, banks, register] = await Promise.all([
    selectActiveAccounts("wallets").execute(),
    selectActiveAccounts("banks").select("account_number").execute(),
    getCashRegisterBalance(),
  ])
  const name = registerLabel(getCurrentUser().full_name)
  return {
    wallets: wallets.map((wallet) => ({ ...wallet, type: "wallet" })),
    banks: banks.map(({ account_number, ...bank }) => ({
      ...bank,
      name: bankLabel(bank.name, account_number),
      type: "bank",
    })),
    cash_registers: [{ id: register.id, name, balance: register.balance, type: "cash_register" }],
  }
}

/** An account as a request names it. Cash is that of the acting user's own register, whatever the id. */
export interface NamedAccount {
  type: MoneySourceType
  id: number
}

/** Finds an account that was locked, archived or not; undefined for one that does not exist. */
export type AccountFinder = (named: NamedAccount) => LockedAccount | undefined

/** Locks all the accounts of an operation at once. */
export async function lockNamedAccounts(tx: Tx, named: readonly NamedAccount[]): Promise<AccountFinder> {
  const inCash = named.some(({ type }) => type === "cash_register")
  const registerId = inCash ? (await getOrCreateCashRegisterForCurrentUser(tx)).id : 0
  const meant = ({ type, id }: NamedAccount) => ({ type, id: type === "cash_register" ? registerId : id })
  const locked = await lockAccounts(tx, named.map(meant))
  return (wanted) => locked.find(({ type, id }) => type === wanted.type && id === meant(wanted).id)
}

/** Locks the account that a payment names, under the name by which the list offers it. */
export async function lockPaymentSource(
  tx: Tx,
  type: MoneySourceType,
  sentId?: unknown,
): Promise<LockedAccount | undefined> {
  const named = { type, id: readId(sentId) ?? 0 }
  const source = (await lockNamedAccounts(tx, [named]))(named)
  if (!source || type === "wallet") return source
  const name =
    type === "bank"
      ? bankLabel(source.name, source.accountNumber!)
      : registerLabel(getCurrentUser().full_name)
  return { ...source, name }
}
