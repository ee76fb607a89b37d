/*
 * Keeps the loan plans in memory and checks each one sent. Creating and changing a plan both pass
 * through `read`, which tests the fields, then how they fit together, then the name. `find` hands
 * out the stored object itself, and changes are written into it, so other features that hold a
 * plan see them.
 */
import { z } from "zod"
import { conflict, invalidInput, notFound } from "../../../../../common/business-error.ts"
import {
  type LoanPlanPayload,
  type LoanPlanRecord,
  MAX_INSTALLMENTS,
  PLAN_TYPES,
  RATE_PERIODS,
  requiresCollectionDays,
  requiresInstallments,
} from "../../../../../common/lending/loan-plans.ts"
import { PERMISSION_KEYS } from "../../../../../common/permission-keys.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

export const LENDS = { access: { allOf: PERMISSION_KEYS } }

/**
 * What `add` starts from; each sample names just its differences. The daily one therefore keeps 5
 * % monthly, with 3 installments and 26 collection days.
 */
const USUAL_PLAN: LoanPlanPayload = {
  name: "Mensual 5 %",
  description: null,
  plan_type: "fixed_installment",
  interest_rate: 5,
  rate_period: "monthly",
  installments_count: 12,
  collection_days: null,
}

const SAMPLES: Partial<LoanPlanPayload>[] = [
  { description: "Para clientes con historial de pago" },
  { name: "Diario comerciantes", plan_type: "daily_installment", installments_count: 3, collection_days: 26 },
  {
    name: "Solo interés",
    plan_type: "interest_only",
    interest_rate: 2.5,
    rate_period: "biweekly",
    installments_count: null,
  },
]

/** The terms on which a lender lends. */
export default function loanPlans(cloud: Cloud) {
  const plans: LoanPlanRecord[] = []

  // Makes none of the checks of `read`. The given terms come last and can replace even the id,
  // which otherwise counts up and relies on plans being archived, not removed.
  function add(terms: Partial<LoanPlanRecord> = {}): LoanPlanRecord {
    plans.push({ id: plans.length + 1, is_archived: false, ...USUAL_PLAN, ...terms })
    return plans.at(-1)!
  }

  function find(id: unknown): LoanPlanRecord {
    // Ids from a path are texts and those from a body numbers. A text that is no number becomes
    // NaN, which equals no id and ends in the 404.
    const plan = plans.find((each) => each.id === Number(id))
    if (!plan) throw notFound("Plan no encontrado")
    return plan
  }

  function read(body: unknown, changed?: LoanPlanRecord): LoanPlanPayload {
    const plan = strictly(body, {
      name: z.string().min(1).max(100),
      description: z.string().min(1).max(500).nullable(),
      plan_type: z.enum(PLAN_TYPES),
      interest_rate: z.number().min(0).max(100),
      rate_period: z.enum(RATE_PERIODS),
      installments_count: z.int().min(1).max(MAX_INSTALLMENTS).nullable(),
      collection_days: z.int().min(1).max(31).nullable(),
    })
    // Each figure must be there exactly when the type requires it. A type with installments and a
    // null count is refused, and so is a type without them and a count of 12.
    if (
      requiresInstallments(plan.plan_type) !== (plan.installments_count !== null) ||
      requiresCollectionDays(plan.plan_type) !== (plan.collection_days !== null)
    ) {
      throw invalidInput("Las cuotas y los días de cobro no corresponden al tipo de plan")
    }
    // `changed` is left out by identity, so a plan can be saved under its own name. Archived plans
    // still hold theirs.
    if (plans.some((other) => other !== changed && other.name === plan.name)) {
      throw conflict("Ya existe un plan con ese nombre")
    }
    return plan
  }

  cloud.route(
    "GET /loan-plans",
    ({ query }) => plans.filter((plan) => query.include_archived === "true" || !plan.is_archived),
    LENDS,
  )
  cloud.route("POST /loan-plans", ({ body }) => add(read(body)), { ...LENDS, status: 201 })
  cloud.route(
    "PUT /loan-plans/:id",
    ({ params, body }) => Object.assign(find(params.id), read(body, find(params.id))),
    LENDS,
  )
  cloud.route(
    "PUT /loan-plans/:id/archive",
    ({ params, body }) => Object.assign(find(params.id), strictly(body, { is_archived: z.boolean() })),
    LENDS,
  )
  return { plans, add, find, addSamples: () => SAMPLES.map(add) }
}
