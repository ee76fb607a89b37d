import { agreements } from "../access/agreements.routes.ts"
import { appSettings } from "../access/app-settings.routes.ts"
import { auth } from "../access/auth.routes.ts"
import { companies } from "../access/company.routes.ts"
import { ticketSettings } from "../access/numbering-series.routes.ts"
import { users } from "../access/own-account.routes.ts"
import { roles } from "../access/roles.routes.ts"
import { cashRegister } from "../treasury/cash-register.routes.ts"
import { health } from "./health.routes.ts"
import type { Resource } from "./resource.ts"

/**
 * Every resource of the REST server. Earlier ones win, so the resource at the root stays last.
 * A line in a comment keeps the place of a resource that is still being built.
 */
export const MOUNT_TABLE: readonly Resource[] = [
  health,
  auth,
  agreements,
  // /inventory
  // /customers
  // /employees
  roles,
  companies,
  users,
  // /banks
  // /wallets
  // /packagings
  // /categories
  appSettings,
  // /sales
  // /payments
  // /credits
  // /credit-notes
  // /expenses
  // /fixed-expenses
  // /delivery-companies
  // /deliveries
  cashRegister,
  // /reports
  // /pos-reports
  // /dashboard
  // /accounts
  // /pos-data
  // /financial-movements
  // /treasury
  // /suppliers
  // /purchases
  // /backup
  // /alert-configs
  // /app-alerts
  // /carriers
  // /carrier-payments
  // /cash-sources
  ticketSettings,
  // / (price and cost histories)
]
