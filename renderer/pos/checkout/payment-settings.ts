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

/** Reads the setting again: the till's copy may be a minute old. */
export const isCreditOff = () =>
  queryClient
    .fetchQuery({ queryKey: enableCreditPayment.queryKey, queryFn: enableCreditPayment.get, staleTime: 0 })
    .then(
      ({ enabled }) => !enabled,
      () => queryClient.getQueryData<SwitchSetting>(enableCreditPayment.queryKey)?.enabled === false,
    )

export const useEnableThirdPartyLoan = () => ({
  enabled: useAppSetting(enableThirdPartyLoan).data?.enabled ?? false,
})
