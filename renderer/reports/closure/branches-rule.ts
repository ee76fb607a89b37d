import type { CompanyProfile } from "../../../common/access/profile.ts"
import type { AppMode } from "../../../common/machine/app-mode.ts"
import { countActiveBranches } from "../../shell/profile/branches.ts"

/** Who looks after the main business sees the closure of its branches too. */
export const shouldShowBranchesClosure = ({
  isAdminLevel,
  appMode,
  isBranch,
  branchesEnabled,
  companies,
}: {
  isAdminLevel: boolean
  appMode: AppMode | undefined
  /** Whether the business worked in now is itself a branch. */
  isBranch: boolean | undefined
  branchesEnabled: boolean | undefined
  companies: readonly CompanyProfile[]
}) =>
  isAdminLevel &&
  appMode === "cloud" &&
  !isBranch &&
  branchesEnabled === true &&
  countActiveBranches(companies) >= 1
