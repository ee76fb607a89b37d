import type {
  CustomerFields,
  CustomerRecord,
  CustomerSalesHistory,
} from "../../../common/access/customers.ts"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { api, payloadOf } from "../http/api.ts"

export const getCustomers = (includeArchived: boolean) =>
  payloadOf(api.get<CustomerRecord[]>(`/customers${includeArchived ? "?include_archived=true" : ""}`))

export const getCustomerById = (id: number) => payloadOf(api.get<CustomerRecord | null>(`/customers/${id}`))

/** Creates the customer, or changes the one with the given id. */
export const saveCustomer = (fields: CustomerFields, id?: number) =>
  payloadOf<CustomerRecord>(id ? api.put(`/customers/${id}`, fields) : api.post("/customers", fields))

export const getCustomerSalesHistory = (id: number) =>
  payloadOf(api.get<CustomerSalesHistory>(`/customers/${id}/sales-history`))

export const toPosCustomer = (
  customer: Pick<CustomerRecord, "id" | "name"> & Partial<CustomerRecord>,
): PosCustomer => ({
  id: customer.id,
  name: customer.name,
  address: customer.address ?? "",
  advance_balance: customer.advance_balance ?? 0,
})
