import type { DayText } from "../business-day.ts"
import type { MoneySourceType } from "../enumerations.ts"
import type { LoanPlanPayload } from "./loan-plans.ts"

export const MAX_LOAN_PRINCIPAL = 999_999_999_999.99

export type LoanStatus = "active" | "paid" | "cancelled"

/** The cloud service may send an amount as text. */
type Amount = number | string

/** Money lent to a customer, with the terms that its plan had that day. Only the cloud service keeps loans. */
export interface LoanRecord extends Pick<LoanPlanPayload, "plan_type" | "interest_rate" | "rate_period"> {
  id: number
  customer_id: number
  customer_name: string
  plan_name: string
  principal: Amount
  outstanding_principal: Amount
  /** Null where only interest is paid. */
  installment_amount: Amount | null
  daily_amount: Amount | null
  start_date: DayText
  status: LoanStatus
}

export interface LoanCreatePayload {
  customer_id: number
  loan_plan_id: number
  principal: number
  start_date: DayText
  source_type: MoneySourceType
  /** Absent for the cash register, which is the acting user's own. */
  source_id?: number
  notes: string | null
}
