import { useQuery } from "@tanstack/react-query"
import type {
  FixedExpenseBody,
  FixedExpensePeriodView,
  FixedExpenseView,
  ListedFixedExpense,
  PayPeriodsBody,
  PayPeriodsResult,
} from "../../../common/treasury/fixed-expenses.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { refresh } from "../../shell/operations/refresh.ts"

const getFixedExpenses = () =>
  payloadOf(api.get<ListedFixedExpense[]>("/fixed-expenses", { isRepeated: true }))

/** Those that are not archived, newest first. Periods fall due unannounced, so it is read every minute. */
export const useFixedExpenses = () =>
  useQuery({
    queryKey: ["fixed-expenses"],
    queryFn: getFixedExpenses,
    refetchInterval: 60_000,
  })

export const getFixedExpenseById = (id: number) =>
  payloadOf(api.get<FixedExpenseView>(`/fixed-expenses/${id}`))

export const useFixedExpenseById = (id: number | undefined) =>
  useQuery({
    queryKey: ["fixed-expense", id],
    queryFn: () => getFixedExpenseById(id!),
    enabled: Boolean(id),
    meta: { inSnapshot: false },
  })

/** Creates the expense, or changes the one with the given id. The server cuts its due periods at once, with their notices. */
export async function saveFixedExpense(body: FixedExpenseBody, id: number | null) {
  const saved = await payloadOf(
    id
      ? api.put<FixedExpenseView>(`/fixed-expenses/${id}`, body)
      : api.post<FixedExpenseView>("/fixed-expenses", body),
  )
  refresh("money", ["fixed-expense", id], ["notifications"])
  return saved
}

export async function archiveFixedExpense(id: number) {
  await api.put(`/fixed-expenses/${id}/archive`)
  refresh("money")
}

/**
 * Read at every opening and kept no longer. An answer that is the same as the last stays the same list,
 * so a sale in another window does not undo a selection.
 */
export const useFixedExpensePeriods = (id: number) =>
  useQuery({
    queryKey: ["fixed-expense-periods", id],
    queryFn: () => payloadOf(api.get<FixedExpensePeriodView[]>(`/fixed-expenses/${id}/periods?running=true`)),
    staleTime: 0,
    gcTime: 0,
    meta: { inSnapshot: false },
  })

export const payFixedExpensePeriods = (id: number, body: PayPeriodsBody) =>
  payloadOf(api.post<PayPeriodsResult>(`/fixed-expenses/${id}/periods/pay`, body))
