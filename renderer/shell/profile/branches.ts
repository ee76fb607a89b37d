/*
 * Picks the companies that are both a branch and active, and counts them by the same filter.
 */
import type { CompanyProfile } from "../../../common/access/profile.ts"

export const activeBranchesOf = (companies: readonly CompanyProfile[]) =>
  companies.filter(({ is_branch, is_active }) => is_branch && is_active)

export const countActiveBranches = (companies: readonly CompanyProfile[]) =>
  activeBranchesOf(companies).length
