import { appSettings } from "../../access/business/app-settings.routes.ts"
import { companies } from "../../access/business/company.routes.ts"
import { ticketSettings } from "../../access/business/numbering-series.routes.ts"
import { customers } from "../../access/customers/customers.routes.ts"
import { agreements } from "../../access/sign-in/agreements.routes.ts"
import { auth } from "../../access/sign-in/auth.routes.ts"
import { users } from "../../access/sign-in/own-account.routes.ts"
import { employees } from "../../access/staff/employees.routes.ts"
import { roles } from "../../access/staff/roles.routes.ts"
import { categories, inventory, packagings } from "../../catalogue/products/catalogue.routes.ts"
import { costHistories } from "../../catalogue/products/costs/cost-history.routes.ts"
import {
  carrierPayments,
  carriers,
  purchases,
  suppliers,
} from "../../catalogue/purchasing/purchasing.routes.ts"
import { posData } from "../../catalogue/till-data/pos-data.routes.ts"
import { alertConfigs } from "../../integrations/alerts/alert-configs.routes.ts"
import { appAlerts } from "../../integrations/alerts/app-alerts.routes.ts"
import { backups } from "../../integrations/backup/backup.routes.ts"
import { dashboard } from "../../reports/dashboard.routes.ts"
import { posReports } from "../../reports/pos-reports.routes.ts"
import { reports } from "../../reports/reports.routes.ts"
import { creditNotes, credits, payments, sales } from "../../sales/sales.routes.ts"
import { changes } from "../../service-access/rest/changes.routes.ts"
import { health } from "../../service-access/rest/health.routes.ts"
import type { Resource } from "../../service-access/rest/resource.ts"
import {
  accounts,
  banks,
  financialMovements,
  treasury,
  wallets,
} from "../../treasury/banks/bank-accounts.routes.ts"
import { deliveries, deliveryCompanies } from "../../treasury/deliveries/deliveries.routes.ts"
import { expenses } from "../../treasury/expenses/expenses.routes.ts"
import { fixedExpenses } from "../../treasury/expenses/fixed-expenses.routes.ts"
import { cashRegister } from "../../treasury/register/cash-register.routes.ts"
import { cashSources } from "../../treasury/register/payment-sources.routes.ts"

/** Every resource of the REST server. Earlier ones win, so the resource at the root stays last. */
export const MOUNT_TABLE: readonly Resource[] = [
  health,
  changes,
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
  suppliers,
  purchases,
  carriers,
  carrierPayments,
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
  posReports,
  reports,
  accounts,
  posData,
  financialMovements,
  treasury,
  backups,
  alertConfigs,
  appAlerts,
  cashSources,
  ticketSettings,
  costHistories,
]
