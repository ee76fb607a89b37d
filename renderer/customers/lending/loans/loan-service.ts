import { useQuery } from "@tanstack/react-query"
import type { LoanCreatePayload, LoanRecord } from "../../../../common/lending/loans.ts"
import { api, payloadOf } from "../../../shell/http/api.ts"
import { queryClient } from "../../../shell/http/query-client.ts"
import { refresh } from "../../../shell/operations/refresh.ts"

const LOAN_QUERY_KEYS = { all: ["loans"], list: ["loans", "list"] } as const

const getLoans = () => payloadOf(api.get<LoanRecord[]>("/loans"))

export const useLoans = (enabled = true) =>
  useQuery({ queryKey: LOAN_QUERY_KEYS.list, queryFn: getLoans, enabled, meta: { inSnapshot: false } })

/** What this window has read of them: nothing for whoever may not lend. */
export const knownLoans = () => queryClient.getQueryData<LoanRecord[]>(LOAN_QUERY_KEYS.list) ?? []

/**
 * A loan carries no operation key. Where its reply was lost it may have been granted all the same, so the lists
 * are read again after a failure too: it must be in sight before anybody lends a second time.
 */
export async function createLoan(payload: LoanCreatePayload): Promise<void> {
  const readAgain = () => refresh(LOAN_QUERY_KEYS.all, "money")
  await api.post("/loans", payload).catch((failure) => {
    void readAgain()
    throw failure
  })
  await readAgain()
}
