import type { DayText } from "../business-day.ts"

type Balances = { id: number; name: string; balance: number }[]

/** The shop at a glance. It goes by tickets and payments as they were made, and takes no note into account. */
export interface DashboardSnapshot {
  today: {
    cash_total: number
    electronic_total: number
    expenses: number
    net_income: number
    /** How many tickets got a payment. */
    transactions: number
  }
  credits: { total_pending: number; total_overdue: number; count_pending: number; count_overdue: number }
  /** Only the accounts that hold something. */
  balances: { banks: Balances; wallets: Balances; cash_registers: Balances }
  charts: { last_7_days: { date: DayText; sales: number; profit: number; expenses: number }[] }
}
