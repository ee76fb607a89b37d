/** What lies in every register, and in every bank and wallet that is not archived, right now. */
export interface CashAccountsSnapshot {
  cashRegisters: { id: number; userName: string; balance: number }[]
  banks: { id: number; name: string; accountNumber: string; balance: number }[]
  wallets: { id: number; name: string; balance: number }[]
  totals: { cashRegisters: number; banks: number; wallets: number; grand: number }
}
