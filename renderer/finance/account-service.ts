import { api, payloadOf } from "../shell/http/api.ts"

interface Account {
  id: number
  name: string
  balance: number
}

/** Those that are not archived, newest first. */
export const getBanks = () => payloadOf(api.get<Account[]>("/banks"))
export const getWallets = () => payloadOf(api.get<Account[]>("/wallets"))
