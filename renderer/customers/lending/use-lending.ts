/*
 * Gathers the loan data and the form store that the customers page uses, behind one permission
 * check.
 */
import { useMemo } from "react"
import { useFormStore } from "../../shell/forms/form-store.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useIsLenderMode } from "../../shell/profile/profile.ts"
import type { Borrower } from "./loans/loan-form.tsx"
import { useLoans } from "./loans/loan-service.ts"
import { activeBorrowerIds } from "./loans/portfolio-figures.ts"

export type Lending = ReturnType<typeof useLending>

/** What the customers page needs of loans; nothing, and no read, for whoever may not lend. */
export function useLending() {
  // Every hook runs whether or not lending is allowed, since React needs the same order at each
  // render; only the result depends on mayLend.
  const { isAdminLevel } = usePermissions()
  const mayLend = useIsLenderMode() && isAdminLevel
  const { data: loans, error, refetch } = useLoans(mayLend)
  // Stays undefined until loans are there, which differs from having no active borrowers.
  const borrowerIds = useMemo(() => loans && activeBorrowerIds(loans), [loans])
  const form = useFormStore<unknown, Borrower>()
  return mayLend ? { borrowerIds, error, refetch, form } : undefined
}
