import type { FixedExpensePeriodStatus, FixedExpensePeriodUnit, MoneySourceType } from "../enumerations.ts"

/** An amount that is owed once in every period, counted from a start. */
export interface FixedExpenseView {
  id: number
  name: string
  description: string | null
  amount: number
  period_unit: FixedExpensePeriodUnit
  /** Units in one period; 1 for the units of the calendar. */
  period_quantity: number
  start_date: string
  is_archived: boolean
}

export interface ListedFixedExpense extends FixedExpenseView {
  pending_periods_count: number
  pending_periods_total: number
}

interface PeriodPaymentView {
  id: number
  amount: number
  created_at: string
  /** Voided. */
  is_archived: boolean
  created_by: string
  source_type: MoneySourceType
  source_name: string | null
}

/** One debt of a fixed expense, a "corte" on the screens. */
export interface FixedExpensePeriodView {
  id: number
  period_number: number
  due_at: string
  amount: number
  paid_amount: number
  balance: number
  status: FixedExpensePeriodStatus
  payments: PeriodPaymentView[]
}
