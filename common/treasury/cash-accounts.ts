/** What lies in every register, and in every bank and wallet that is not archived, right now. */
export interface CashAccountsSnapshot {
  cashRegisters: {
    id: number
    userName: string
    balance: number
    /** Who works with it, if money can be moved there. The cloud service names nobody. */
    employee?: { id: number; userId: number; name: string } | null
  }[]
  banks: { id: number; name: string; accountNumber: string; balance: number }[]
  wallets: { id: number; name: string; balance: number }[]
  totals: { cashRegisters: number; banks: number; wallets: number; grand: number }
}
