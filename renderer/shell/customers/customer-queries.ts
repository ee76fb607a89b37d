/*
 * Reads customers through React Query, pairing a cache key with a call of the customer service.
 * The list, the analytics and a single customer are hooks, while the sales history is a set of
 * query options that a caller passes on to a query. A plain function then works out the open
 * credits from a history that has been loaded.
 */
import { queryOptions, useQuery } from "@tanstack/react-query"
import type { CustomerSalesHistory } from "../../../common/access/customers.ts"
import { sum } from "../../../common/amounts.ts"
import {
  getCustomerById,
  getCustomerSalesHistory,
  getCustomers,
  getCustomersAnalytic,
} from "./customer-service.ts"

export const CUSTOMER_QUERY_KEYS = {
  // The flag is part of the key, so the lists with and without archived customers are cached
  // apart.
  customersList: (includeArchived: boolean) => ["customer-list", { includeArchived }] as const,
  customer: (id: number) => ["customer", id] as const,
  analytics: ["customers-analytics"] as const,
}

export const useCustomers = (includeArchived = false) =>
  useQuery({
    queryKey: CUSTOMER_QUERY_KEYS.customersList(includeArchived),
    queryFn: () => getCustomers(includeArchived),
    meta: { inSnapshot: false },
  })

export const useCustomersAnalytic = () =>
  useQuery({ queryKey: CUSTOMER_QUERY_KEYS.analytics, queryFn: getCustomersAnalytic })

export const useCustomerById = (id: number | undefined, options?: { staleTime: number }) =>
  useQuery({
    ...options,
    queryKey: CUSTOMER_QUERY_KEYS.customer(id ?? 0),
    // `id!` holds because the query is disabled while the id is undefined or 0; the key falls back
    // to 0 meanwhile.
    queryFn: () => getCustomerById(id!),
    enabled: Boolean(id),
    meta: { inSnapshot: false },
  })

/** Every ticket of a customer, with its credit: the till's "Debe", the open credits and the history window. */
export const customerSalesHistoryQuery = (customerId: number) =>
  queryOptions({
    queryKey: ["customer-sales-history", customerId] as const,
    queryFn: () => getCustomerSalesHistory(customerId),
    meta: { inSnapshot: false },
  })

/** The customer's credit sales that still have a balance, newest first. */
export function openCreditsOf({ invoices }: CustomerSalesHistory) {
  // The filter sorts nothing and keeps the order of the invoices, so newest first rests on how the
  // history arrives.
  const credits = invoices.filter((each) => each.paymentType === "CREDITO" && each.creditBalance > 0)
  return { credits, totalOwed: sum(credits.map((credit) => credit.creditBalance)).toNumber() }
}
