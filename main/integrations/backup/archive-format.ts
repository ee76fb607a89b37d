import type { Database } from "../../database/tables.ts"

/** Restoring the log of backups would wipe the row of the snapshot that was taken for that very restore. A request lives for minutes. */
export type ArchivedTable = Exclude<keyof Database, "backup_logs" | "request_keys">

/** The record's name of each table. A restore fills them in this order, so each stands after those that it refers to. */
export const BACKUP_ENTITIES: Record<ArchivedTable, string> = {
  users: "User",
  roles: "Role",
  employees: "Employee",
  companies: "Company",
  agreement_acceptances: "AgreementAcceptance",
  app_settings: "AppSetting",
  ticket_settings: "TicketSetting",
  alert_configs: "AlertConfig",
  app_alerts: "AppAlert",
  customers: "Customer",
  customer_advances: "CustomerAdvance",
  banks: "Bank",
  wallets: "Wallet",
  financial_movements: "FinancialMovement",
  expenses: "Expense",
  fixed_expenses: "FixedExpense",
  fixed_expense_periods: "FixedExpensePeriod",
  categories: "Category",
  packagings: "Packaging",
  products: "Product",
  product_prices: "ProductPrice",
  combo_components: "ComboComponent",
  inventory_movements: "InventoryMovement",
  suppliers: "Supplier",
  carriers: "Carrier",
  purchases: "Purchase",
  purchase_lines: "PurchaseLine",
  purchase_credits: "PurchaseCredit",
  purchase_payments: "PurchasePayment",
  purchase_refunds: "PurchaseRefund",
  carrier_credits: "CarrierCredit",
  carrier_payments: "CarrierPayment",
  product_cost_history: "ProductCostHistory",
  product_price_history: "ProductPriceHistory",
  sale_invoices: "SaleInvoice",
  sale_invoice_lines: "SaleInvoiceLine",
  sale_payments: "SalePayment",
  sale_credits: "SaleCredit",
  sale_status_history: "SaleStatusHistory",
  credit_notes: "CreditNote",
  credit_note_lines: "CreditNoteLine",
  correction_sources: "CorrectionSource",
  operation_idempotency_keys: "OperationIdempotencyKey",
  cash_register: "CashRegister",
  cash_register_log: "CashRegisterLog",
  delivery_companies: "DeliveryCompany",
  deliveries: "Delivery",
}

export const ARCHIVED_TABLES = Object.keys(BACKUP_ENTITIES) as ArchivedTable[]

export const isArchivedTable = (name: string): name is ArchivedTable => Object.hasOwn(BACKUP_ENTITIES, name)

export const MANIFEST_ENTRY = "manifest.json"
export const dataEntryOf = (table: ArchivedTable) => `data/${table}.json`

export interface BackupManifest {
  version: 1
  name: string
  generated_at: string
  generated_by: { id: number; full_name: string }
  /** The last one that the shop had been through; absent in the archives of 1.0.0. */
  last_migration?: string
  tables: { name: string; entity: string; count: number }[]
}

/** The last migration that the archive's shop had been through. */
export const schemaOf = ({ last_migration = "AddRequestKeys1793300000000" }: BackupManifest): string =>
  last_migration

export type BackupPrefix = "backup" | "pre-restore" | "cloud-migration"

/** "backup-20250307-090503", by this machine's clock. */
export function buildBackupName(date: Date, prefix: BackupPrefix = "backup"): string {
  const digits = (...parts: number[]) => parts.map((part) => String(part).padStart(2, "0")).join("")
  const day = digits(date.getFullYear(), date.getMonth() + 1, date.getDate())
  return `${prefix}-${day}-${digits(date.getHours(), date.getMinutes(), date.getSeconds())}`
}
