import { useQuery } from "@tanstack/react-query"
import { api, payloadOf } from "../../shell/http/api.ts"
import type { QueryName } from "../../shell/operations/query-keys.ts"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"

/** Only the cloud service keeps these settings; everywhere else, and when it cannot say, the default holds. */
function useCloudSetting(key: QueryName, path: string, byDefault: boolean) {
  const isCloud = useIsCloudMode()
  const { data } = useQuery({
    queryKey: [key],
    queryFn: () => payloadOf(api.get<{ enabled: boolean }>(path)),
    enabled: isCloud,
  })
  return { enabled: data?.enabled ?? byDefault }
}

export const useEnableCreditPayment = () =>
  useCloudSetting("enableCreditPayment", "/app-settings/credit-payment", true)

export const useEnableThirdPartyLoan = () =>
  useCloudSetting("enableThirdPartyLoan", "/app-settings/third-party-loan", false)
