/*
 * Puts plan types, rates, terms and results into the Spanish words that the screens show. The two
 * tables hold the vocabulary, and the functions build their phrases from it, so that a period is
 * named alike everywhere they are used. RATE_PERIOD_META also carries a rule: its maxDays bounds
 * the collection days in the plan form's schema.
 */
import { CalendarClock, Percent, Repeat } from "lucide-react"
import { formatCount, formatCurrency, formatNumber } from "../../../../common/formats/numbers.ts"
import type { RatePeriod } from "../../../../common/lending/loan-plans.ts"
import type { PlanSchedule, PlanTerms } from "./schedule.ts"

export const PLAN_TYPE_META = {
  interest_only: {
    label: "Interés fijo",
    description:
      "Cada periodo se paga el interés sobre el saldo, más lo que el cliente quiera abonar a capital.",
    icon: Percent,
  },
  fixed_installment: {
    label: "Cuota fija",
    description:
      "Una cuota igual cada periodo: primero cubre el interés del saldo y el resto abona a capital.",
    icon: Repeat,
  },
  daily_installment: {
    label: "Cuota diaria",
    description: "La misma cuota fija del periodo, cobrada en pagos diarios.",
    icon: CalendarClock,
  },
}

/**
 * The adjectives must form their plural with "es", as planTermsLabel appends it: "mensual",
 * "mensuales". A noun of another gender also touches the simulation's note, which picks its
 * article by period.
 */
export const RATE_PERIOD_META = {
  monthly: { label: "Mensual", adjective: "mensual", noun: "mes", maxDays: 31 },
  biweekly: { label: "Quincenal", adjective: "quincenal", noun: "quincena", maxDays: 15 },
  weekly: { label: "Semanal", adjective: "semanal", noun: "semana", maxDays: 7 },
}

/** Without its period. */
export const formatBareRate = (rate: number) => `${formatNumber(rate, 4)} %`

/** "2,5 % quincenal" */
export const formatRate = (rate: number, period: RatePeriod) =>
  `${formatBareRate(rate)} ${RATE_PERIOD_META[period].adjective}`

/** "12 cuotas mensuales · cobro en 26 días por mes" */
export function planTermsLabel(plan: PlanTerms): string {
  const { adjective, noun } = RATE_PERIOD_META[plan.rate_period]
  if (plan.plan_type === "interest_only") return `Interés cada ${noun} · abono libre a capital`
  // A count still missing reads as 0, since the terms may come from a form that is being filled
  // in.
  const installments = formatCount(
    plan.installments_count ?? 0,
    `cuota ${adjective}`,
    `cuotas ${adjective}es`,
  )
  if (plan.plan_type === "fixed_installment") return installments
  // Only a daily plan gets this far, the other two types having returned above.
  return `${installments} · cobro en ${formatCount(plan.collection_days ?? 0, "día", "días")} por ${noun}`
}

/** The figure that a borrower asks for first: under its label, and within a sentence. */
export function leadFigureOf({ plan_type, rate_period }: PlanTerms, schedule: PlanSchedule) {
  const { adjective, noun } = RATE_PERIOD_META[rate_period]
  // The daily payment is null except in a daily plan, so the others fall back to the period's
  // payment: the instalment, or the interest alone. A million at 5 % over 12 months leads with
  // 112,825.41, or with 4,339.44 when collected in 26 days.
  const amount = formatCurrency(schedule.dailyPayment ?? schedule.periodPayment)
  // There is no default branch: a new plan type needs its own case, or callers that destructure
  // the result would fail on undefined.
  switch (plan_type) {
    case "daily_installment":
      return { amount, label: "Pago diario", phrase: `pago diario de ${amount}` }
    case "interest_only":
      return { amount, label: `Interés por ${noun}`, phrase: `interés de ${amount} por ${noun}` }
    case "fixed_installment":
      return { amount, label: `Cuota ${adjective}`, phrase: `cuota de ${amount}` }
  }
}
