import { useQuery } from "@tanstack/react-query"
import { customerSalesHistoryQuery, openCreditsOf } from "../../../shell/customers/customer-queries.ts"

export const useCustomerCredits = (customerId: number) =>
  useQuery({ ...customerSalesHistoryQuery(customerId), staleTime: 60_000, select: openCreditsOf })
