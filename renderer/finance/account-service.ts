import { useQuery } from "@tanstack/react-query"
import type {
  AccountTransferBody,
  AdjustmentPayload,
  BankPayload,
  BankRecord,
  WalletPayload,
  WalletRecord,
} from "../../common/treasury/bank-accounts.ts"
import type { TransferDestination } from "../../common/treasury/cash-close.ts"
import { api, payloadOf } from "../shell/http/api.ts"
import { queryClient } from "../shell/http/query-client.ts"
import { refresh } from "../shell/operations/refresh.ts"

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

const listKey = (kind: AccountKind) => [`${kind}s`] as const

export const useAccounts = <Kind extends AccountKind>(kind: Kind) =>
  useQuery({ queryKey: listKey(kind), queryFn: () => getAccounts(kind) })

export const useBanks = () => useAccounts("bank")
export const useWallets = () => useAccounts("wallet")

/** As it is stored at this moment, for a form that starts from it. The page behind the form follows. */
export async function readAccount<Kind extends AccountKind>(kind: Kind, id: number) {
  const accounts = await getAccounts(kind)
  queryClient.setQueryData(listKey(kind), accounts)
  const account = accounts.find((stored) => stored.id === id)
  if (!account)
    throw new Error(kind === "bank" ? "Cuenta bancaria no encontrada." : "Billetera no encontrada.")
  return account
}

/** Creates the account, or changes the one with the given id. A till's list of banks follows. */
export async function saveAccount(kind: AccountKind, fields: BankPayload | WalletPayload, id: number | null) {
  const saved = await payloadOf(
    id
      ? api.put<Accounts[AccountKind]>(`/${kind}s/${id}`, fields)
      : api.post<Accounts[AccountKind]>(`/${kind}s`, fields),
  )
  await refresh("money", ["payment-banks"])
  return saved
}

export const adjustAccount = (kind: AccountKind, id: number, payload: AdjustmentPayload) =>
  api.post(`/${kind}s/${id}/adjustments`, payload)

export async function getAccountTransferDestinations(sourceType: AccountKind, sourceId: number) {
  const params = { sourceType, sourceId }
  const reply = api.get<{ destinations: TransferDestination[] }>("/accounts/transfer-destinations", {
    params,
  })
  return (await payloadOf(reply)).destinations
}

export const transferBetweenAccounts = (body: AccountTransferBody) =>
  payloadOf(api.post<{ message: string }>("/accounts/transfer", body))
