import { useQuery } from "@tanstack/react-query"
import type { CompanyRecord } from "../../../common/access/business.ts"
import { api, payloadOf } from "../http/api.ts"
import {
  SETTINGS_QUERY_KEYS,
  showAllBaseProductsInPurchases,
  useAppSetting,
} from "../settings/app-settings.ts"
import { useIsCloudMode } from "./app-mode.ts"
import { useProfile } from "./profile.ts"

export const useElectronicBilling = () =>
  useProfile((profile) => profile.companyProfile?.primary?.electronic_billing_enabled === true)

export const getCompany = () => payloadOf(api.get<CompanyRecord>("/companies"))

/** Whether the business publishes a web catalogue; only the cloud service can. */
export function useWebCatalogue(): boolean {
  const isCloud = useIsCloudMode()
  const { data: company } = useQuery({
    queryKey: SETTINGS_QUERY_KEYS.company,
    queryFn: getCompany,
    enabled: isCloud,
  })
  return isCloud && company?.catalog_enabled === true
}

/** Whether purchases offer every base product, whatever each one says of itself. */
export const useShowAllBaseProductsInPurchases = () => ({
  enabled: useAppSetting(showAllBaseProductsInPurchases).data?.enabled === true,
})
