import { useQuery } from "@tanstack/react-query"
import type { NetWorthData, NetWorthInventoryItem } from "../../../common/reports/net-worth.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { UNPAGED } from "../../shell/http/query-client.ts"

const NET_WORTH_QUERY_KEY = ["net-worth"] as const
const NET_WORTH_INVENTORY_QUERY_KEY = ["net-worth", "inventory"] as const

const getNetWorth = () => payloadOf(api.get<NetWorthData>("/reports/net-worth"))
const getNetWorthInventory = () => payloadOf(api.get<NetWorthInventoryItem[]>("/reports/net-worth/inventory"))

export const useNetWorth = () => useQuery({ ...UNPAGED, queryKey: NET_WORTH_QUERY_KEY, queryFn: getNetWorth })

/** The products behind the value of the stock: a long list, read once somebody wants to see it. */
export const useNetWorthInventory = (enabled: boolean) =>
  useQuery({
    ...UNPAGED,
    queryKey: NET_WORTH_INVENTORY_QUERY_KEY,
    queryFn: getNetWorthInventory,
    enabled,
  })
