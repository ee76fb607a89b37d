import type { CompanyIdentity } from "../../../common/access/business.ts"
import { useProfile } from "../profile/profile.ts"

export type ReceiptCompanyInfo = CompanyIdentity

/** The business of the signed-in user; none until the profile has loaded. */
export const useCompanyInfo = (): ReceiptCompanyInfo | null =>
  useProfile((profile) => profile.companyProfile?.primary ?? null)
