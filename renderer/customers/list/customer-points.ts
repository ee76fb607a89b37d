/*
 * Reads the customer points setting, with a staleTime of five minutes.
 */
import { customerPoints, useAppSetting } from "../../shell/settings/app-settings.ts"

export const useCustomerPoints = () => useAppSetting(customerPoints, { staleTime: 5 * 60_000 })
