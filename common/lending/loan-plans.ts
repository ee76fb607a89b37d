export const PLAN_TYPES = ["interest_only", "fixed_installment", "daily_installment"] as const
export type PlanType = (typeof PLAN_TYPES)[number]

export const RATE_PERIODS = ["monthly", "biweekly", "weekly"] as const
export type RatePeriod = (typeof RATE_PERIODS)[number]

export const MAX_INSTALLMENTS = 360

/** The terms on which a lender lends. Only the cloud service keeps them. */
export interface LoanPlanPayload {
  name: string
  description: string | null
  plan_type: PlanType
  /** Per cent for each rate period. */
  interest_rate: number
  rate_period: RatePeriod
  /** Null where only interest is paid. */
  installments_count: number | null
  /** Into how many payments a daily plan divides the instalment; null for the others. */
  collection_days: number | null
}

export interface LoanPlanRecord extends LoanPlanPayload {
  id: number
  is_archived: boolean
}

export const requiresInstallments = (type: PlanType) => type !== "interest_only"
export const requiresCollectionDays = (type: PlanType) => type === "daily_installment"
