import type { SwitchSetting } from "../../../common/access/app-settings.ts"
import { queryClient } from "../../shell/http/query-client.ts"
import {
  enableCreditPayment,
  enableThirdPartyLoan,
  useAppSetting,
} from "../../shell/settings/app-settings.ts"

// Where nobody can say, the default holds.

export const useEnableCreditPayment = () => ({
  enabled: useAppSetting(enableCreditPayment).data?.enabled ?? true,
})

export const isCreditOff = () =>
  queryClient.getQueryData<SwitchSetting>(enableCreditPayment.queryKey)?.enabled === false

export const useEnableThirdPartyLoan = () => ({
  enabled: useAppSetting(enableThirdPartyLoan).data?.enabled ?? false,
})
