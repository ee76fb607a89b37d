/*
 * Reads and writes loan plans over the HTTP API and keeps the cached lists in step. The lists with
 * and without archived plans are cached under separate keys that share one root. Both writes wait
 * for the server before they refresh that root, so a write that rejects reaches the caller and
 * refreshes nothing.
 */
import { keepPreviousData, useQuery } from "@tanstack/react-query"
import type { LoanPlanPayload, LoanPlanRecord } from "../../../../common/lending/loan-plans.ts"
import { fromList } from "../../../shell/forms/record-dialog.tsx"
import { api, payloadOf } from "../../../shell/http/api.ts"
import { refresh } from "../../../shell/operations/refresh.ts"

export const LOAN_PLANS_PATH = "/dashboard/loan-plans"

const LOAN_PLAN_QUERY_KEYS = {
  all: ["loan-plans"] as const,
  list: (includeArchived: boolean) => ["loan-plans", { includeArchived }] as const,
}

const getLoanPlans = (includeArchived: boolean) =>
  payloadOf(
    api.get<LoanPlanRecord[]>("/loan-plans", { params: { include_archived: includeArchived || null } }),
  )

/**
 * Switching includeArchived changes the key; the earlier list stays on show until the other one
 * arrives.
 */
export const useLoanPlans = (includeArchived: boolean) =>
  useQuery({
    queryKey: LOAN_PLAN_QUERY_KEYS.list(includeArchived),
    queryFn: () => getLoanPlans(includeArchived),
    placeholderData: keepPreviousData,
    // Whoever opens a loan's form is about to agree on these terms.
    refetchOnMount: "always",
  })

/**
 * Asks for archived plans too, so that one of them can still be found.
 */
export const getLoanPlan = fromList(() => getLoanPlans(true))

/** Creates the plan, or changes the one with the given id. */
export async function saveLoanPlan(id: number | null, payload: LoanPlanPayload): Promise<void> {
  await (id ? api.put(`/loan-plans/${id}`, payload) : api.post("/loan-plans", payload))
  await refresh(LOAN_PLAN_QUERY_KEYS.all)
}

export async function setLoanPlanArchived(id: number, isArchived: boolean): Promise<void> {
  await api.put(`/loan-plans/${id}/archive`, { is_archived: isArchived })
  await refresh(LOAN_PLAN_QUERY_KEYS.all)
}
