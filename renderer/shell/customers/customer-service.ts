/*
 * Calls the customer endpoints of the HTTP API, one request to a function, and passes the answers
 * through `payloadOf` so that callers get typed data. Recording an advance is different: it
 * returns what `api.post` gives. Saving chooses between a PUT and a POST by whether there is an
 * id, and the last function makes no request but shapes a customer for the point of sale.
 */
import type {
  CustomerAdvancePayload,
  CustomerAnalytics,
  CustomerChartRange,
  CustomerFields,
  CustomerProductHistory,
  CustomerRecord,
  CustomerSalesChart,
  CustomerSalesHistory,
  WholeCustomer,
} from "../../../common/access/customers.ts"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { api, payloadOf } from "../http/api.ts"

/**
 * False is turned into undefined, so the parameter is either true or has no value.
 */
export const getCustomers = (includeArchived: boolean) =>
  payloadOf(
    api.get<CustomerRecord[]>("/customers", { params: { include_archived: includeArchived || undefined } }),
  )

export const getCustomersAnalytic = () => payloadOf(api.get<CustomerAnalytics>("/customers/analytics"))

export const getCustomerById = (id: number) => payloadOf(api.get<CustomerRecord>(`/customers/${id}`))

export const createCustomer = (fields: CustomerFields) =>
  payloadOf(api.post<CustomerRecord>("/customers", fields))

/** Creates the customer, or changes the one with the given id. */
export const saveCustomer = (fields: WholeCustomer, id?: number) =>
  id ? payloadOf(api.put<CustomerRecord>(`/customers/${id}`, fields)) : createCustomer(fields)

export const archiveCustomer = (id: number, isArchived: boolean) =>
  payloadOf(api.patch<CustomerRecord>(`/customers/${id}/archive`, { is_archived: isArchived }))

export const createCustomerAdvance = (id: number, advance: CustomerAdvancePayload) =>
  api.post(`/customers/${id}/advances`, advance)

export const getCustomerSalesChart = (id: number, range: CustomerChartRange) =>
  payloadOf(api.get<CustomerSalesChart>(`/customers/${id}/sales-chart`, { params: { ...range } }))

export const getCustomerSalesHistory = (id: number) =>
  payloadOf(api.get<CustomerSalesHistory>(`/customers/${id}/sales-history`))

/**
 * Goes one step further than its neighbours: callers get the `lines` array, not the object that
 * holds it.
 */
export const getCustomerProductHistory = async (id: number) =>
  (await payloadOf(api.get<CustomerProductHistory>(`/customers/${id}/product-history`))).lines

/**
 * An id and a name are enough. A missing address becomes an empty text and a missing advance
 * balance 0, while the phone and the archived flag may stay undefined.
 */
export const toPosCustomer = (
  customer: Pick<CustomerRecord, "id" | "name"> & Partial<CustomerRecord>,
): PosCustomer => ({
  id: customer.id,
  name: customer.name,
  address: customer.address ?? "",
  advance_balance: customer.advance_balance ?? 0,
  phone: customer.phone,
  is_archived: customer.is_archived,
})
