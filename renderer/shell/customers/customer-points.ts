import { useQuery } from "@tanstack/react-query"
import type { CustomerPointsConfig } from "../../../common/access/customers.ts"
import { api, payloadOf } from "../http/api.ts"

const getCustomerPoints = () => payloadOf(api.get<CustomerPointsConfig>("/app-settings/customer-points"))

export const useCustomerPoints = () =>
  useQuery({ queryKey: ["customerPoints"], queryFn: getCustomerPoints, staleTime: 5 * 60_000 })
