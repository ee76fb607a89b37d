import { useQuery } from "@tanstack/react-query"
import type { BankRecord, WalletRecord } from "../../common/treasury/bank-accounts.ts"
import { api, payloadOf } from "../shell/http/api.ts"

/** Banks and wallets are kept alike. */
export interface Accounts {
  bank: BankRecord
  wallet: WalletRecord
}
export type AccountKind = keyof Accounts

/** Those that are not archived, newest first. */
export const getAccounts = <Kind extends AccountKind>(kind: Kind) =>
  payloadOf(api.get<Accounts[Kind][]>(`/${kind}s`))

export const getBanks = () => getAccounts("bank")
export const getWallets = () => getAccounts("wallet")

export const useAccounts = <Kind extends AccountKind>(kind: Kind) =>
  useQuery({ queryKey: [kind === "bank" ? "banks" : "wallets"], queryFn: () => getAccounts(kind) })

/** @public */
export const useBanks = () => useAccounts("bank")
/** @public */
export const useWallets = () => useAccounts("wallet")
