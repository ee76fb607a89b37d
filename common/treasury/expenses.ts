import type { MoneySourceType } from "../enumerations.ts"

export interface ExpenseBody {
  amount: number
  description: string
  source_type: MoneySourceType
  /** Of the bank or wallet; cash always leaves the acting user's own register. */
  source_id: number
}

export interface ExpenseRecord extends ExpenseBody {
  id: number
  source_name: string | null
  /** Voided. */
  is_archived: boolean
  created_by: string
  created_by_id: number
  created_at: string
  updated_at: string
  is_fixed: boolean
  fixed_expense_period_id: number | null
}

export interface ExpenseList {
  expenses: ExpenseRecord[]
  /** How many are listed, voided ones too; the other two figures leave those out. */
  total: number
  totalAmount: number
  activeCount: number
  /** What couriers got from a register in these days, when they did: it is no expense, but is looked for among them. */
  paidToCouriers?: number
}
