import {
  type LoanPlanPayload,
  MAX_INSTALLMENTS,
  requiresCollectionDays,
  requiresInstallments,
} from "../../../../common/lending/loan-plans.ts"
import { MAX_NOTE_LENGTH, type Messages, tooLong } from "../use-ruled-form.ts"
import { RATE_PERIOD_META } from "./plan-words.ts"
import { isWholeInRange, type PlanTerms } from "./schedule.ts"

export const MAX_NAME_LENGTH = 100

export type LoanPlanFormValues = PlanTerms & { name: string; description: string }

export const emptyPlanForm: LoanPlanFormValues = {
  name: "",
  description: "",
  plan_type: "fixed_installment",
  interest_rate: null,
  rate_period: "monthly",
  installments_count: null,
  collection_days: null,
}

export const planToForm = (plan: LoanPlanPayload): LoanPlanFormValues => ({
  ...plan,
  description: plan.description ?? "",
})

export function validatePlanForm(values: LoanPlanFormValues): Messages<LoanPlanFormValues> {
  const { name, plan_type: type, interest_rate: rate } = values
  const { maxDays, noun } = RATE_PERIOD_META[values.rate_period]
  const messages: Messages<LoanPlanFormValues> = {
    name: name.trim() ? tooLong(name, MAX_NAME_LENGTH) : "Ponle un nombre al plan.",
    description: tooLong(values.description, MAX_NOTE_LENGTH),
  }
  if (rate === null || !Number.isFinite(rate)) messages.interest_rate = "Indica la tasa de interés."
  else if (rate < 0 || rate > 100) messages.interest_rate = "La tasa va de 0 a 100 %."
  if (requiresInstallments(type) && !isWholeInRange(values.installments_count, 1, MAX_INSTALLMENTS)) {
    messages.installments_count = `Entre 1 y ${MAX_INSTALLMENTS} cuotas.`
  }
  if (requiresCollectionDays(type) && !isWholeInRange(values.collection_days, 1, maxDays)) {
    messages.collection_days = `Entre 1 y ${maxDays} días por ${noun}.`
  }
  return messages
}

/** What the chosen type hides stays in the form, and is not sent. */
export const buildPlanPayload = (values: LoanPlanFormValues): LoanPlanPayload => ({
  name: values.name.trim(),
  description: values.description.trim() || null,
  plan_type: values.plan_type,
  interest_rate: values.interest_rate ?? 0,
  rate_period: values.rate_period,
  installments_count: requiresInstallments(values.plan_type) ? values.installments_count : null,
  collection_days: requiresCollectionDays(values.plan_type) ? values.collection_days : null,
})
