import { queryOptions, useQuery } from "@tanstack/react-query"
import { getCustomerSalesHistory, getCustomers } from "./customer-service.ts"

/** The till's own list is exactly ["customers"], and of another shape. */
export const CUSTOMER_QUERY_KEYS = {
  customersList: (includeArchived: boolean) => ["customers", { includeArchived }] as const,
  customer: (id: number) => ["customer", id] as const,
  analytics: ["customers-analytics"] as const,
}

/** @public */
export const useCustomers = (includeArchived = false) =>
  useQuery({
    queryKey: CUSTOMER_QUERY_KEYS.customersList(includeArchived),
    queryFn: () => getCustomers(includeArchived),
    meta: { inSnapshot: false },
  })

/** Every ticket of a customer, with its credit: the till's "Debe", the open credits and the history window. */
export const customerSalesHistoryQuery = (customerId: number) =>
  queryOptions({
    queryKey: ["customer-sales-history", customerId] as const,
    queryFn: () => getCustomerSalesHistory(customerId),
    meta: { inSnapshot: false },
  })
