import type { QueryKey } from "@tanstack/react-query"

/** What a writer says that it changed. "stock" is quantities and costs; "catalogue" is the products themselves. */
export type Subject =
  "money" | "stock" | "tickets" | "customers" | "catalogue" | "purchases" | "staff" | "settings"

/**
 * The first word of every query key, with the subjects whose change makes that read old.
 * A key that begins with another word does not compile: give it a line here.
 */
const QUERY_NAMES = {
  // Accounts and expenses
  banks: ["money"],
  wallets: ["money"],
  movements: ["money"],
  treasury: ["money"],
  "balance-to-adjust": ["money"],
  "cash-sources": ["money"],
  "cash-register-balance": ["money"],
  "cash-register-logs": ["money"],
  "transfer-destinations": ["money", "staff"],
  "payment-banks": [],
  expenses: ["money"],
  "fixed-expenses": ["money"],
  "fixed-expense": [],
  "fixed-expense-periods": ["money"],
  deliveries: ["tickets"],
  "delivery-companies": [],

  // Sales and customers
  tickets: ["tickets"],
  customers: ["customers"],
  customer: ["customers"],
  "customers-analytics": ["customers"],
  "customer-sales-history": ["customers", "tickets"],
  "customer-product-history": ["tickets"],
  "customer-sales-chart": ["tickets"],
  "customer-categories": [],
  "fe-catalogs": [],
  "fe-municipalities": [],
  "customer-phone": ["customers"],

  // A restaurant's floor: its tables are taken by orders, and freed when those are charged
  salons: [],
  "restaurant-tables": ["tickets"],
  comandas: ["tickets"],

  // Lending
  loans: ["customers"],
  "loan-plans": [],

  // Catalogue
  "pos-items": ["catalogue"],
  "pos-stock": ["stock"],
  products: ["stock", "catalogue"],
  product: ["stock", "catalogue"],
  packagings: ["catalogue"],
  "packaging-products": ["stock", "catalogue"],
  categories: ["catalogue"],
  "category-products": ["stock", "catalogue"],
  inventory: [],
  "tax-rates": [],
  "item-sales-history": ["tickets"],
  "price-comparison": ["purchases"],
  "supplier-product-history": ["purchases"],
  "branch-shares": [],

  // Purchasing
  suppliers: ["purchases"],
  supplier: ["purchases"],
  "suppliers-analytics": ["purchases"],
  purchases: ["purchases"],
  "last-purchase-costs": ["purchases"],
  carriers: ["purchases"],
  carrier: ["purchases"],
  "carriers-analytics": ["purchases"],
  "carrier-payments": ["purchases"],

  // Reports
  dashboard: ["money", "tickets", "purchases"],
  "break-even-progress": ["money", "tickets"],
  "top-products": ["tickets"],
  "sales-report": ["tickets"],
  "credits-report": ["tickets"],
  "net-worth": ["money", "stock", "tickets", "customers", "purchases"],
  "inventory-loans": ["tickets"],
  "daily-closure": ["money", "tickets", "purchases"],
  "cashier-summary": ["tickets"],
  reports: ["customers", "tickets"],
  "comparative-report": ["tickets"],

  // Staff
  employees: ["money", "staff"],
  employee: ["money", "staff"],
  "employee-cash-logs": ["money"],
  "assignable-employees": ["staff"],
  roles: ["staff"],

  // Settings of the business
  profile: ["staff"],
  company: [],
  "catalog-slug": [],
  "ticket-settings": [],
  posMargins: ["settings"],
  strictInventory: ["settings"],
  includeOrdersInReports: ["settings"],
  showAllBaseProductsInPurchases: ["settings"],
  showDailyQuotaBar: ["settings"],
  enableCreditPayment: ["settings"],
  enableThirdPartyLoan: ["settings"],
  customerPoints: ["settings"],
  turnos: ["settings"],
  ticketPrint: ["settings"],
  "email-alerts": [],
  "backup-logs": [],
  "agreement-acceptances": [],

  // Alerts, the assistant and the sales agent
  notifications: [],
  "ai-status": [],
  "ai-greeting": [],
  "agent-orders": ["tickets"],
  "sales-bot": [],

  // This machine
  "available-printers": [],
  "app-mode": [],
  "may-change-mode": [],
  "runtime-mode": [],
  "cloud-api-url": [],
  "server-connection": [],
  "outbox-status": [],
} satisfies Record<string, Subject[]>

export type QueryName = keyof typeof QUERY_NAMES

export const subjectsOf = (name: QueryName): Subject[] => QUERY_NAMES[name] ?? []

const WITHOUT_FIGURES: Subject[] = ["catalogue", "staff", "settings"]

/** Sums, balances and quantities, which other machines change too, and none of them can tell this one. */
export const showsFigures = ([name]: QueryKey) =>
  subjectsOf(name).some((subject) => !WITHOUT_FIGURES.includes(subject))

declare module "@tanstack/react-query" {
  interface Register {
    queryKey: readonly [QueryName, ...unknown[]]
  }
}
