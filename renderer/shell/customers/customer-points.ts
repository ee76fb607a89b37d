/*
 * Reads one app setting, with a stale time of five minutes.
 */
import { customerPoints, useAppSetting } from "../settings/app-settings.ts"

export const useCustomerPoints = () => useAppSetting(customerPoints, { staleTime: 5 * 60_000 })
