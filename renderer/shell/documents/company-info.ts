import type { CompanyIdentity } from "../../../common/access/business.ts"
import { useProfileStore } from "../profile/profile-store.ts"

export type ReceiptCompanyInfo = CompanyIdentity

/** The business of the signed-in user; none until the profile has loaded. */
export const useCompanyInfo = (): ReceiptCompanyInfo | null =>
  useProfileStore((store) => store.companyProfile?.primary ?? null)
