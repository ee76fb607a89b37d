import { agreements } from "../access/agreements.routes.ts"
import { appSettings } from "../access/app-settings.routes.ts"
import { auth } from "../access/auth.routes.ts"
import { companies } from "../access/company.routes.ts"
import { customers } from "../access/customers.routes.ts"
import { employees } from "../access/employees.routes.ts"
import { ticketSettings } from "../access/numbering-series.routes.ts"
import { users } from "../access/own-account.routes.ts"
import { roles } from "../access/roles.routes.ts"
import { categories, inventory, packagings } from "../catalogue/catalogue.routes.ts"
import { costHistories } from "../catalogue/cost-history.routes.ts"
import { appAlerts } from "../integrations/app-alerts.routes.ts"
import { dashboard } from "../reports/dashboard.routes.ts"
import { creditNotes, credits, payments, sales } from "../sales/sales.routes.ts"
import { accounts, banks, financialMovements, treasury, wallets } from "../treasury/bank-accounts.routes.ts"
import { cashRegister } from "../treasury/cash-register.routes.ts"
import { deliveries, deliveryCompanies } from "../treasury/deliveries.routes.ts"
import { expenses } from "../treasury/expenses.routes.ts"
import { fixedExpenses } from "../treasury/fixed-expenses.routes.ts"
import { cashSources } from "../treasury/payment-sources.routes.ts"
import { posData } from "../treasury/pos-data.routes.ts"
import { health } from "./health.routes.ts"
import type { Resource } from "./resource.ts"

/** Every resource of the REST server. Earlier ones win, so the resource at the root stays last. */
export const MOUNT_TABLE: readonly Resource[] = [
  health,
  auth,
  agreements,
  inventory,
  customers,
  employees,
  roles,
  companies,
  users,
  banks,
  wallets,
  packagings,
  categories,
  appSettings,
  sales,
  payments,
  credits,
  creditNotes,
  expenses,
  fixedExpenses,
  deliveryCompanies,
  deliveries,
  cashRegister,
  dashboard,
  accounts,
  posData,
  financialMovements,
  treasury,
  appAlerts,
  cashSources,
  ticketSettings,
  costHistories,
]
