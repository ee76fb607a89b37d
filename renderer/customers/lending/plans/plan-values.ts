/*
 * Holds the plan form's rules and the two conversions around it: a stored plan becomes form
 * values, and checked form values become the payload to send. Numbers may be null in the form
 * because a field can be empty; the schema refuses that only where the chosen type needs the
 * number. The payload then nulls what the type doesn't use.
 */
import { z } from "zod"
import {
  type LoanPlanPayload,
  MAX_INSTALLMENTS,
  PLAN_TYPES,
  RATE_PERIODS,
  requiresCollectionDays,
  requiresInstallments,
} from "../../../../common/lending/loan-plans.ts"
import { boundedText, MAX_NOTE_LENGTH } from "../bounded-text.ts"
import { RATE_PERIOD_META } from "./plan-words.ts"
import { isWholeInRange } from "./schedule.ts"

export const MAX_NAME_LENGTH = 100

export const planSchema = z
  .object({
    name: boundedText(MAX_NAME_LENGTH).min(1, "Ponle un nombre al plan."),
    description: boundedText(MAX_NOTE_LENGTH),
    plan_type: z.enum(PLAN_TYPES),
    interest_rate: z.number().nullable(),
    rate_period: z.enum(RATE_PERIODS),
    installments_count: z.number().nullable(),
    collection_days: z.number().nullable(),
  })
  .superRefine(({ plan_type, interest_rate, rate_period, installments_count, collection_days }, context) => {
    // The path ties the message to its field; without it the issue would belong to the form as a
    // whole.
    const refuse = (field: string, message: string) =>
      context.addIssue({ code: "custom", path: [field], message })
    // Both ends are allowed: 0 is a loan without interest, and 100 passes while 100.0001 doesn't.
    if (interest_rate === null) refuse("interest_rate", "Indica la tasa de interés.")
    else if (interest_rate < 0 || interest_rate > 100) refuse("interest_rate", "La tasa va de 0 a 100 %.")
    if (requiresInstallments(plan_type) && !isWholeInRange(installments_count, 1, MAX_INSTALLMENTS))
      refuse("installments_count", `Entre 1 y ${MAX_INSTALLMENTS} cuotas.`)
    // The limit follows the rate period: 16 days are refused for a biweekly plan, whose limit is
    // 15, but pass for a monthly one. A fixed instalment plan isn't checked for days at all.
    const { maxDays, noun } = RATE_PERIOD_META[rate_period]
    if (requiresCollectionDays(plan_type) && !isWholeInRange(collection_days, 1, maxDays))
      refuse("collection_days", `Entre 1 y ${maxDays} días por ${noun}.`)
  })

export type LoanPlanFormValues = z.infer<typeof planSchema>

const emptyPlanForm: LoanPlanFormValues = {
  name: "",
  description: "",
  plan_type: "fixed_installment",
  interest_rate: null,
  rate_period: "monthly",
  installments_count: null,
  collection_days: null,
}

/**
 * A text input needs a string, so a null description becomes empty here; buildPlanPayload turns it
 * back into null.
 */
export const planToForm = (plan?: LoanPlanPayload): LoanPlanFormValues =>
  plan ? { ...plan, description: plan.description ?? "" } : emptyPlanForm

/** What the chosen type hides stays in the form, and is not sent. */
export const buildPlanPayload = (values: LoanPlanFormValues): LoanPlanPayload => ({
  ...values,
  description: values.description || null,
  interest_rate: values.interest_rate ?? 0,
  installments_count: requiresInstallments(values.plan_type) ? values.installments_count : null,
  collection_days: requiresCollectionDays(values.plan_type) ? values.collection_days : null,
})
