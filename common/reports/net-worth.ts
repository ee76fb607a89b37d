import type { CreditStatus } from "../enumerations.ts"

// What a business owns and owes at one moment. Only the cloud service works it out.

/** Records that make up one amount; there may be more of them than are listed. */
export interface NetWorthGroup<Item = unknown> {
  amount: number
  count: number
  items: readonly (Item & { id: number })[]
}

type Account = { name: string; balance: number }
type Party = { name: string; amount: number }

/** The service has two words for a credit that is paid in part. */
export type NetWorthCreditStatus = CreditStatus | "PARTIALLY_PAID"

interface Assets {
  /** At cost, without its items: they are read apart. */
  inventory: NetWorthGroup
  credits: NetWorthGroup<{
    customerName: string
    ticketNumber: string
    status: NetWorthCreditStatus
    balance: number
  }>
  cash: NetWorthGroup<Account>
  banks: NetWorthGroup<Account & { accountNumber: string | null }>
  wallets: NetWorthGroup<Account>
  supplierCredit: NetWorthGroup<Party>
  loanedGoods: NetWorthGroup<{ customerName: string; ticketNumber: string; amount: number }>
}

interface Liabilities {
  supplierDebt: NetWorthGroup<Party>
  customerAdvances: NetWorthGroup<Party>
  carrierDebt: NetWorthGroup<Party>
}

/** A group that is missing is empty. */
export interface NetWorthData {
  asOf?: string
  netWorth: number
  assets: { total: number } & Partial<Assets>
  liabilities: { total: number } & Partial<Liabilities>
}

export interface NetWorthInventoryItem {
  id: number
  name: string
  stock: number
  /** Of one unit. */
  cost: number
  value: number
}
