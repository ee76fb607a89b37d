/*
 * Ties settings of the business to one cache key, one address and one way to read and save them.
 * appSetting builds these records; useAppSetting reads them, and asks nothing where the
 * installation can't answer, while a change goes through the record's update. A save puts the
 * server's answer into the shared query cache, so whoever reads the same key sees it.
 */
import { type QueryKey, useQuery } from "@tanstack/react-query"
import type { PosMarginsConfig, SwitchSetting, TurnSettings } from "../../../common/access/app-settings.ts"
import type { CustomerPointsConfig } from "../../../common/access/customers.ts"
import type { TicketPrintSettings } from "../../../common/printing/ticket-print.ts"
import { api, payloadOf } from "../http/api.ts"
import { queryClient } from "../http/query-client.ts"
import type { Subject } from "../operations/query-keys.ts"
import { refresh } from "../operations/refresh.ts"
import { useIsCloudMode } from "../profile/app-mode.ts"

/** Where the windows keep what the settings screens read. */
export const SETTINGS_QUERY_KEYS = {
  company: ["company"],
  ticketSettings: ["ticket-settings"],
  backupLogs: ["backup-logs"],
  emailAlerts: ["email-alerts"],
  posMargins: ["posMargins"],
  strictInventory: ["strictInventory"],
  includeOrdersInReports: ["includeOrdersInReports"],
  showAllBaseProductsInPurchases: ["showAllBaseProductsInPurchases"],
  showDailyQuotaBar: ["showDailyQuotaBar"],
  enableCreditPayment: ["enableCreditPayment"],
  enableThirdPartyLoan: ["enableThirdPartyLoan"],
  customerPoints: ["customerPoints"],
  turnos: ["turnos"],
  ticketPrint: ["ticketPrint"],
  availablePrinters: ["available-printers"],
} as const satisfies Record<string, QueryKey>

/** One record that the business keeps for all its machines. */
export interface AppSetting<Saved, Change = Saved> {
  queryKey: QueryKey
  get: () => Promise<Saved>
  /** Answers the record as it was saved, once this window shows it. */
  update: (change: Change) => Promise<Saved>
  /** Nobody answers for it outside the cloud: there it is neither read nor written. */
  isCloudOnly: boolean
}

/**
 * Change differs from Saved where a save sends only part of the record. `changes` names other
 * subjects that must be refreshed after a save because they depend on the setting.
 */
function appSetting<Saved, Change = Saved>(
  name: keyof typeof SETTINGS_QUERY_KEYS,
  path: string,
  { isCloudOnly = false, changes = [] as Subject[] } = {},
): AppSetting<Saved, Change> {
  const queryKey = SETTINGS_QUERY_KEYS[name]
  const address = `/app-settings/${path}`
  return {
    queryKey,
    isCloudOnly,
    get: () => payloadOf(api.get<Saved>(address)),
    update: async (change) => {
      // The cache is touched only after the server has answered: a failed save throws here and
      // leaves the old value on show.
      const saved = await payloadOf(api.put<Saved>(address, change))
      // The server's answer goes in, not the change, which may hold only some of the fields.
      queryClient.setQueryData(queryKey, saved)
      // The caller of update gets its answer only after this refresh, which also covers the
      // subjects in `changes`, such as the tickets for includeOrdersInReports.
      await refresh(queryKey, ...changes)
      return saved
    },
  }
}

const CLOUD = { isCloudOnly: true }

export const posMargins = appSetting<PosMarginsConfig>("posMargins", "pos-margins")
export const customerPoints = appSetting<CustomerPointsConfig>("customerPoints", "customer-points")
export const strictInventory = appSetting<SwitchSetting>("strictInventory", "strict-inventory")
export const includeOrdersInReports = appSetting<SwitchSetting>(
  "includeOrdersInReports",
  "include-orders-in-reports",
  { changes: ["tickets"] },
)
export const showAllBaseProductsInPurchases = appSetting<SwitchSetting>(
  "showAllBaseProductsInPurchases",
  "show-all-base-products-in-purchases",
)
export const showDailyQuotaBar = appSetting<SwitchSetting>("showDailyQuotaBar", "show-daily-quota-bar", CLOUD)
export const enableCreditPayment = appSetting<SwitchSetting>("enableCreditPayment", "credit-payment", CLOUD)
export const enableThirdPartyLoan = appSetting<SwitchSetting>(
  "enableThirdPartyLoan",
  "third-party-loan",
  CLOUD,
)
/**
 * The change carries only `enabled` and `max`, while the answer is typed as the whole
 * TurnSettings.
 */
export const turnos = appSetting<TurnSettings, Pick<TurnSettings, "enabled" | "max">>(
  "turnos",
  "turnos",
  CLOUD,
)
export const ticketPrint = appSetting<TicketPrintSettings, Partial<TicketPrintSettings>>(
  "ticketPrint",
  "ticket-print",
  CLOUD,
)

/** Whether this installation can answer for the setting. */
export const useHasSetting = ({ isCloudOnly }: Pick<AppSetting<unknown>, "isCloudOnly">) => {
  // A cloud-only setting passes in cloud mode alone; the others pass in either case.
  const isCloud = useIsCloudMode()
  return isCloud || !isCloudOnly
}

/** The setting for those who obey it. */
export const useAppSetting = <Saved>(
  setting: Pick<AppSetting<Saved>, "queryKey" | "get" | "isCloudOnly">,
  options: { staleTime?: number; refetchOnMount?: "always" } = {},
) => {
  // Outside the cloud a cloud-only setting is not fetched: its data stays undefined unless the
  // cache already holds some, so callers must cope without a value.
  const enabled = useHasSetting(setting)
  return useQuery({ queryKey: setting.queryKey, queryFn: setting.get, enabled, ...options })
}
