/*
 * Ties the channels for staff, customers and the company to the values they carry, as plain data
 * that calls nothing in the back end itself. `accessMethods` groups its entries under names, while
 * `accessRawChannels` leaves them unnamed, to be told apart by channel. The signature sits in the
 * type argument of `takes`, which is handed over but not run, so at run time an entry holds just
 * its kind, its channel and an undefined `pack`.
 */
import type { CompanyIdentity, CompanyRecord } from "../../common/access/business.ts"
import type {
  CustomerAnalytics,
  CustomerFields,
  CustomerProductHistory,
  CustomerRecord,
  CustomerSalesHistory,
} from "../../common/access/customers.ts"
import type { EmployeeRecord } from "../../common/access/staff.ts"
import { type ActionReply, event, message, type Open, request, takes } from "../lines.ts"

/**
 * The name is required and the other fields may be left out, so `{ name }` alone is a complete
 * contact for an update.
 */
type EmployeeContact = { name: string } & Partial<Pick<EmployeeRecord, "phone" | "email" | "address">>
type Credentials = { username?: string; password?: string }
type PurchaseHistory = { mode?: "modal" | "drawer"; customerId: number; customerName: string }
type ConfiguredProduct = { productId?: number | null; productName: string; price: number }
type CustomerCredits = { customerId: number; customerName: string }

/**
 * `switchToInApp` and `onOpenInApp` carry the same message type, so the back end can pass the
 * message on unchanged. Change the two together.
 */
export const accessMethods = {
  purchaseHistory: {
    openWindow: request("purchase-history:open-window", takes<Open<PurchaseHistory>>),
    switchToInApp: request("purchase-history:switch-to-in-app", takes<Open<PurchaseHistory>>),
    onOpenInApp: event("purchase-history:open-in-app", takes<(message: PurchaseHistory) => void>),
    configureInApp: request("purchase-history:configure-product", takes<Open<ConfiguredProduct>>),
    onConfigureInApp: event("purchase-history:configure-in-app", takes<(message: ConfiguredProduct) => void>),
  },

  customerCredits: {
    openWindow: request("customer-credits:open-window", takes<Open<CustomerCredits>>),
    switchToInApp: request("customer-credits:switch-to-in-app", takes<Open<CustomerCredits>>),
    onOpenInApp: event("customer-credits:open-in-app", takes<(message: CustomerCredits) => void>),
  },
}

/**
 * Creation takes contact, credentials and `login_enabled` in one object. Afterwards they are three
 * separate requests, so a contact update has no place for a password or the login flag.
 */
export const accessRawChannels = [
  message("open-customer-sales-history", takes<(customerId: number) => void>),
  request("offline:get-employees", takes<() => EmployeeRecord[]>),
  request(
    "offline:create-employee",
    takes<(employee: EmployeeContact & Credentials & { login_enabled?: boolean }) => EmployeeRecord>,
  ),
  request("offline:update-employee", takes<(id: number, contact: EmployeeContact) => EmployeeRecord>),
  request(
    "offline:update-employee-credentials",
    takes<(id: number, credentials: Credentials) => EmployeeRecord>,
  ),
  request("offline:toggle-employee-login", takes<(id: number, enabled: boolean) => EmployeeRecord>),
  request("offline:get-company", takes<() => CompanyRecord>),
  request(
    "offline:update-company",
    takes<(companyId: number, identity: Partial<CompanyIdentity>) => CompanyRecord>,
  ),
  request("offline:get-customers", takes<() => CustomerRecord[]>),
  request("offline:get-customer", takes<(id: number) => CustomerRecord | null>),
  request("offline:create-customer", takes<(fields: CustomerFields) => CustomerRecord>),
  request("offline:update-customer", takes<(id: number, fields: CustomerFields) => CustomerRecord>),
  request("offline:get-customers-analytic", takes<() => CustomerAnalytics>),
  request("offline:get-customer-sales-history", takes<(id: number) => CustomerSalesHistory>),
  request(
    "offline:get-customer-product-history",
    takes<(id: number) => ActionReply & CustomerProductHistory>,
  ),
]
