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

export type FixedExpenseBody = Omit<FixedExpenseView, "id" | "is_archived">

export interface ListedFixedExpense extends FixedExpenseView {
  pending_periods_count: number
  pending_periods_total: number
  /** The period that is still running is paid. Absent where only what is due can be paid. */
  is_paid_ahead?: boolean
}

export interface FixedExpensePaymentView {
  id: number
  amount: number
  created_at: string
  /** Voided. */
  is_archived: boolean
  created_by: string
  source_type: MoneySourceType
  source_name: string | null
}

/** Stands for the period that is still running, which has no row before it ends or is paid. */
export const RUNNING_PERIOD_ID = 0

/** One debt of a fixed expense, a "corte" on the screens. */
export interface FixedExpensePeriodView {
  id: number
  period_number: number
  due_at: string
  amount: number
  paid_amount: number
  balance: number
  status: FixedExpensePeriodStatus
  payments: FixedExpensePaymentView[]
}

export interface PayPeriodsBody {
  source_type: MoneySourceType
  /** Of the bank or wallet; cash always leaves the acting user's own register. */
  source_id?: number
  amount: number
  period_ids: number[]
}

export interface PayPeriodsResult {
  /** All of the expense's, as they stand after the payment. */
  periods: FixedExpensePeriodView[]
  paid_total: number
}
