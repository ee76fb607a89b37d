import { Decimal, roundMoney } from "../../../../common/amounts.ts"
import {
  type LoanPlanPayload,
  MAX_INSTALLMENTS,
  requiresCollectionDays,
  requiresInstallments,
} from "../../../../common/lending/loan-plans.ts"

export const DEFAULT_SIMULATION_AMOUNT = 1_000_000

/** A rate of six decimals to the 360th power has some 2,300 digits, and none of them may be lost. */
const Exact = Decimal.clone({ precision: 3000 })

/** A stored plan, or one that is still being typed. */
export type PlanTerms = Pick<
  LoanPlanPayload,
  "plan_type" | "rate_period" | "installments_count" | "collection_days"
> & { interest_rate: number | null }

interface ScheduleRow {
  period: number
  payment: number
  interest: number
  capital: number
  /** The capital still owed after the period. */
  balance: number
}

export interface PlanSchedule {
  /** The instalment, or the interest where only that is paid. */
  periodPayment: number
  dailyPayment: number | null
  totalInterest: number
  totalPaid: number
  rows: ScheduleRow[]
}

export const isWholeInRange = (value: number | null, min: number, max: number): value is number =>
  value !== null && Number.isInteger(value) && value >= min && value <= max

const cents = (amount: Decimal) => amount.toDecimalPlaces(2)

/** The equal instalment that pays a loan off; `rate` is the interest of one period as a fraction. */
function fixedInstallment(principal: Decimal, rate: Decimal, count: number): Decimal {
  if (rate.isZero()) return principal.div(count).toDecimalPlaces(20)
  const growth = rate.plus(1).pow(count)
  return principal.times(rate).times(growth).div(growth.minus(1)).toDecimalPlaces(20)
}

/** What a borrower pays for such a loan, period by period; null while the terms are incomplete or out of range. */
export function simulatePlan(terms: PlanTerms, principal: number): PlanSchedule | null {
  const { plan_type: type, interest_rate: percent, installments_count: count, collection_days: days } = terms
  if (!(Number.isFinite(principal) && principal > 0)) return null
  if (percent === null || !(percent >= 0 && percent <= 100)) return null
  const [lent, rate] = [new Exact(principal), new Exact(percent).div(100)]
  if (!requiresInstallments(type)) return interestOnly(lent, rate)
  if (!isWholeInRange(count, 1, MAX_INSTALLMENTS)) return null
  if (!requiresCollectionDays(type)) return amortize(lent, rate, count)
  if (!isWholeInRange(days, 1, Number.POSITIVE_INFINITY)) return null
  const schedule = amortize(lent, rate, count)
  return { ...schedule, dailyPayment: roundMoney(new Decimal(schedule.periodPayment).div(days)) }
}

function interestOnly(principal: Decimal, rate: Decimal): PlanSchedule {
  const interest = roundMoney(principal.times(rate))
  return {
    periodPayment: interest,
    dailyPayment: null,
    totalInterest: interest,
    totalPaid: roundMoney(principal.plus(interest)),
    rows: [{ period: 1, payment: interest, interest, capital: 0, balance: roundMoney(principal) }],
  }
}

function amortize(principal: Decimal, rate: Decimal, count: number): PlanSchedule {
  const installment = cents(fixedInstallment(principal, rate, count))
  const rows: ScheduleRow[] = []
  let totalInterest = new Exact(0)
  for (let period = 1, balance = principal; balance.gt(0); period++) {
    const interest = cents(balance.times(rate))
    // The last period takes up what rounding left. A part of a cent too much in each instalment earns interest
    // too, and in a long plan it pays the loan off early.
    const capital = period === count ? balance : Exact.min(installment.minus(interest), balance)
    balance = balance.minus(capital)
    totalInterest = totalInterest.plus(interest)
    rows.push({
      period,
      payment: roundMoney(capital.plus(interest)),
      interest: roundMoney(interest),
      capital: roundMoney(capital),
      balance: roundMoney(balance),
    })
  }
  return {
    periodPayment: roundMoney(installment),
    dailyPayment: null,
    totalInterest: roundMoney(totalInterest),
    totalPaid: roundMoney(principal.plus(totalInterest)),
    rows,
  }
}
