/*
 * Works out the figures of a loan portfolio and the words that go with them: totals, the debt of
 * one customer, the repaid share and the payment label. Totals, debt and the active view all rest
 * on the same test for an active loan, so paid and cancelled loans drop out of them alike. The
 * functions keep no state and leave the lists they get unchanged.
 */
import { Decimal, roundMoney, sum } from "../../../../common/amounts.ts"
import { formatCount, formatCurrency } from "../../../../common/formats/numbers.ts"
import type { LoanRecord } from "../../../../common/lending/loans.ts"
import { textFinder } from "../../../shell/text-finder.ts"
import { RATE_PERIOD_META } from "../plans/plan-words.ts"

const isActive = (loan: LoanRecord) => loan.status === "active"

export const activeBorrowerIds = (loans: LoanRecord[]) =>
  new Set(loans.filter(isActive).map((loan) => loan.customer_id))

export function portfolioTotals(loans: LoanRecord[]) {
  const active = loans.filter(isActive)
  // An empty or missing amount counts as 0. Rounding comes after the sum, so that the error of
  // single roundings cannot add up.
  return {
    activeCount: active.length,
    activePrincipal: roundMoney(sum(active.map((loan) => loan.principal || 0))),
    outstanding: roundMoney(sum(active.map((loan) => loan.outstanding_principal || 0))),
    borrowers: activeBorrowerIds(active).size,
  }
}

/** "Ya debe $ 900.000 en 1 préstamo", or nothing for who owes none. */
export function debtLabel(loans: LoanRecord[], customerId: number | undefined) {
  // With no customer chosen the id is undefined and matches no loan, so the count is 0 and the
  // label is false.
  const { activeCount, outstanding } = portfolioTotals(
    loans.filter((loan) => loan.customer_id === customerId),
  )
  return (
    activeCount > 0 &&
    `Ya debe ${formatCurrency(outstanding)} en ${formatCount(activeCount, "préstamo", "préstamos")}`
  )
}

const loanFinder = textFinder<LoanRecord>(({ customer_name, plan_name }) => [customer_name, plan_name])

export const visibleLoans = (loans: LoanRecord[], view: "active" | "all", search: string) =>
  loanFinder(loans)(search).filter((loan) => view === "all" || isActive(loan))

/** The share of the capital that has come back, from 0 to 1. */
export function repaidRatio(loan: LoanRecord): number {
  const principal = new Decimal(loan.principal || 0)
  // Keeps the division below from running on a loan of 0.
  if (principal.lte(0)) return 0
  return principal
    .minus(loan.outstanding_principal || 0)
    .div(principal)
    .clamp(0, 1)
    .toNumber()
}

/**
 * The order matters: a daily plan shows its daily amount first, even if it has an installment too.
 * With neither amount, the borrower pays interest each period and capital at will.
 */
export function paymentLabel({ plan_type, rate_period, daily_amount, installment_amount }: LoanRecord) {
  const { noun } = RATE_PERIOD_META[rate_period]
  if (plan_type === "daily_installment" && daily_amount) {
    return { main: formatCurrency(daily_amount), under: "por día" }
  }
  if (installment_amount) return { main: formatCurrency(installment_amount), under: `por ${noun}` }
  return { main: "Interés", under: `cada ${noun} + abono libre` }
}
