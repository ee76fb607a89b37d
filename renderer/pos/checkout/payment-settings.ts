import {
  enableCreditPayment,
  enableThirdPartyLoan,
  useAppSetting,
} from "../../shell/settings/app-settings.ts"

// Where nobody can say, the default holds.

export const useEnableCreditPayment = () => ({
  enabled: useAppSetting(enableCreditPayment).data?.enabled ?? true,
})

export const useEnableThirdPartyLoan = () => ({
  enabled: useAppSetting(enableThirdPartyLoan).data?.enabled ?? false,
})
