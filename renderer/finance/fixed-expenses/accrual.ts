import { addMoney, Decimal, roundMoney } from "../../../common/amounts.ts"
import type { FixedExpenseView } from "../../../common/treasury/fixed-expenses.ts"
import { dueAtForPeriod, expectedCompletedPeriods } from "../../../common/treasury/period-math.ts"

// The period that is still running. Its ends are those at which the server will cut it.

type Accruing = Pick<FixedExpenseView, "amount" | "period_unit" | "period_quantity" | "start_date">

const MS_PER_HOUR = 3_600_000
const HOURS_PER_DAY = 24
const HOURS_PER_MONTH = 30 * HOURS_PER_DAY

export function computeAccrual(expense: Accruing, now = new Date()) {
  const schedule = { ...expense, start_date: new Date(expense.start_date) }
  const completedPeriods = expense.period_quantity > 0 ? expectedCompletedPeriods(schedule, now) : 0
  const start = completedPeriods > 0 ? dueAtForPeriod(schedule, completedPeriods) : schedule.start_date
  const end = dueAtForPeriod(schedule, completedPeriods + 1)
  const progress = end > start && now > start ? new Decimal(+now - +start).div(+end - +start) : new Decimal(0)
  return {
    accruedTotal: progress.plus(completedPeriods).times(expense.amount),
    accruedInCurrentPeriod: progress.times(expense.amount),
    completedPeriods,
    currentPeriodProgress: progress.toNumber(),
    currentPeriodStart: start,
    currentPeriodEnd: end,
  }
}

export const accruedInPeriodNumber = (expense: Accruing, now: Date): number =>
  roundMoney(computeAccrual(expense, now).accruedInCurrentPeriod)

/** A period of the calendar costs the same whatever its length, so its rate changes from one to the next. */
export function ratePerHour(expense: Accruing, now = new Date()): Decimal {
  const { currentPeriodStart: start, currentPeriodEnd: end } = computeAccrual(expense, now)
  return end > start ? new Decimal(expense.amount).times(MS_PER_HOUR).div(+end - +start) : new Decimal(0)
}

export const ratePerDay = (expense: Accruing, now: Date): Decimal =>
  ratePerHour(expense, now).times(HOURS_PER_DAY)

export function monthlyProjection(expense: Accruing): number {
  if (expense.period_unit === "end_of_month") return roundMoney(expense.amount)
  if (expense.period_unit === "semimonthly") return addMoney(expense.amount, expense.amount)
  return roundMoney(ratePerHour(expense).times(HOURS_PER_MONTH))
}

/** Of a list that is not empty. An expense that has not begun counts with its start as its next cut. */
export function summarizeFixedExpenses(expenses: readonly Accruing[], now: Date) {
  const nextCutOf = (expense: Accruing) =>
    Date.parse(expense.start_date) > +now
      ? Date.parse(expense.start_date)
      : +computeAccrual(expense, now).currentPeriodEnd
  return {
    activeCount: expenses.length,
    accruedToday: addMoney(...expenses.map((expense) => accruedInPeriodNumber(expense, now))),
    monthlyProjection: addMoney(...expenses.map(monthlyProjection)),
    nextPeriodEnd: new Date(Math.min(...expenses.map(nextCutOf))),
  }
}
