import type { ColumnType, Generated, Selectable } from "kysely"
import type {
  BankAccountType,
  CarrierPaymentMethod,
  CashRegisterMovementType,
  CreditStatus,
  FixedExpensePeriodStatus,
  FixedExpensePeriodUnit,
  IdempotencyOperationType,
  InventoryMovementReason,
  MoneySourceType,
  MovementConcept,
  MovementDirection,
  MovementType,
  NoteType,
  OperationType,
  PaymentMethod,
  PersonType,
  PriceMode,
  ProductType,
  PurchaseStatus,
  SaleStatusEventType,
  TicketSettingType,
  TicketType,
  UserType,
} from "../../common/enumerations.ts"

import type { SupplierPaymentAccount } from "../../common/purchasing/suppliers.ts"
import type { ComboRecipeEntry } from "../../common/sales/combo-recipe.ts"
import type { DeliveryView } from "../../common/treasury/deliveries.ts"

/** Moments are read as Date and written as Date or ISO text. */
type Timestamp = ColumnType<Date, Date | string, Date | string>
type DefaultedTimestamp = ColumnType<Date, Date | string | undefined, Date | string>
type NullableTimestamp = ColumnType<Date | null, Date | string | null | undefined, Date | string | null>
/** Read as data, written as JSON text: the driver would turn a plain array into a PostgreSQL array. */
type Json<T> = ColumnType<T, string, string>
type DefaultedJson<T> = ColumnType<T, string | undefined, string>
type NullableJson<T> = ColumnType<T | null, string | null | undefined, string | null>

/** What no form fills: whose and from when a record is, and whether it is archived. */
type Stamps = "id" | "is_archived" | "created_by" | "created_by_id" | "created_at" | "updated_at"

/**
 * The columns that people fill: all but the stamps and `Others`. What is stored of a form `satisfies` them, so that a new
 * column doesn't compile before it is stored too, or named among the others.
 */
export type Filled<Row, Others extends keyof Row = never> = Record<
  Exclude<keyof Row, Stamps | Others>,
  unknown
>

export interface SaleInvoiceTable {
  id: Generated<number>
  ticket_type: TicketType
  ticket_number: string
  total: number
  cost: number
  profit: number
  margin: number
  customer_id: number | null
  customer_name: string | null
  created_by: string | null
  created_by_id: number | null
  sale_number: string | null
  is_deleted: Generated<boolean>
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
  notes: string | null
  points_awarded: Generated<number>
  sold_at: NullableTimestamp
}
export type SaleInvoice = Selectable<SaleInvoiceTable>

export interface SaleInvoiceLineTable {
  id: Generated<number>
  invoice_id: number
  item_id: number
  name: string
  cost: number
  price: number
  quantity: number
  total: number
  profit: number
  margin: number
  price_mode: PriceMode
  price_position: number | null
  created_at: DefaultedTimestamp
  note: string | null
  packaging_value: number | null
  combo_recipe: NullableJson<ComboRecipeEntry[]>
}
export type SaleInvoiceLine = Selectable<SaleInvoiceLineTable>

export interface SalePaymentTable {
  id: Generated<number>
  invoice_id: number
  payment_method: PaymentMethod
  amount_due: number
  amount_paid: number
  change_amount: Generated<number>
  created_by: string | null
  created_by_id: number | null
  bank_id: number | null
  bank_name: string | null
  offline_created_at: NullableTimestamp
  created_at: DefaultedTimestamp
  uuid: string | null
  is_voided: Generated<boolean>
  voided_at: NullableTimestamp
  voided_by: string | null
  voided_by_id: number | null
  void_reason: string | null
  void_uuid: string | null
}
export type SalePayment = Selectable<SalePaymentTable>

export interface SaleCreditTable {
  id: Generated<number>
  invoice_id: number
  total_amount: number
  paid_amount: Generated<number>
  balance: number
  due_date: string
  status: Generated<CreditStatus>
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type SaleCredit = Selectable<SaleCreditTable>

export interface CreditNoteTable {
  id: Generated<number>
  note_number: string
  note_type: NoteType
  operation_type: OperationType
  original_invoice_id: number
  total: number
  reason: string | null
  created_by: string | null
  created_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type CreditNote = Selectable<CreditNoteTable>

export interface CreditNoteLineTable {
  id: Generated<number>
  credit_note_id: number
  original_line_id: number | null
  item_id: number
  name: string
  cost: number
  price: number
  quantity: number
  total: number
  created_at: DefaultedTimestamp
  packaging_value: number | null
  combo_recipe: NullableJson<ComboRecipeEntry[]>
}
export type CreditNoteLine = Selectable<CreditNoteLineTable>

export interface CorrectionSourceTable {
  id: Generated<number>
  credit_note_id: number
  source_type: string
  source_id: number
  source_name: string
  created_by: string | null
  created_by_id: number | null
  created_at: DefaultedTimestamp
}
export type CorrectionSource = Selectable<CorrectionSourceTable>

export interface SaleStatusHistoryTable {
  id: Generated<number>
  sale_invoice_id: number
  event_type: SaleStatusEventType
  amount: number | null
  created_by: string | null
  created_at: DefaultedTimestamp
}
export type SaleStatusHistory = Selectable<SaleStatusHistoryTable>

export interface OperationIdempotencyKeyTable {
  id: Generated<number>
  key: string
  operation_type: IdempotencyOperationType
  reference_type: string | null
  reference_id: number | null
  result: NullableJson<unknown>
  created_by_id: number | null
  created_at: DefaultedTimestamp
}
export type OperationIdempotencyKey = Selectable<OperationIdempotencyKeyTable>

/** `content` tells whether a repeat asks for the same. */
export interface RequestKeyTable {
  key: string
  content: string
  created_at: DefaultedTimestamp
}

export interface ProductTable {
  id: Generated<number>
  name: string
  bar_code: string | null
  sku_code: string | null
  description: string | null
  stock: Generated<number>
  cost: Generated<number>
  product_type: Generated<ProductType>
  parent_id: number | null
  packaging_id: number | null
  category_id: number | null
  hash: string | null
  show_in_pos: Generated<boolean>
  is_purchasable: Generated<boolean>
  archived: Generated<boolean>
  created_by: string
  updated_by: string | null
  created_by_id: number | null
  updated_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type Product = Selectable<ProductTable>

export interface ProductPriceTable {
  id: Generated<number>
  product_id: number
  sale_price: number
  profit: Generated<number>
  margin: Generated<number>
  created_by: string
  created_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type ProductPrice = Selectable<ProductPriceTable>

export interface PackagingTable {
  id: Generated<number>
  name: string
  value: number
  is_archived: Generated<boolean>
  created_by: string
  created_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
  is_auto: Generated<boolean>
}
export type Packaging = Selectable<PackagingTable>

export interface CategoryTable {
  id: Generated<number>
  name: string
  is_archived: Generated<boolean>
  created_by: string
  created_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type Category = Selectable<CategoryTable>

export interface ComboComponentTable {
  id: Generated<number>
  combo_product_id: number
  component_product_id: number
  quantity: number
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type ComboComponent = Selectable<ComboComponentTable>

export interface InventoryMovementTable {
  id: Generated<number>
  product_id: number
  direction: MovementDirection
  quantity: number
  reason: InventoryMovementReason
  stock_before: number
  stock_after: number
  reference_type: string | null
  reference_id: number | null
  reference_code: string | null
  description: string | null
  created_by: string | null
  created_by_id: number | null
  created_at: DefaultedTimestamp
}
export type InventoryMovement = Selectable<InventoryMovementTable>

export interface ProductCostHistoryTable {
  id: Generated<number>
  product_id: number
  purchase_id: number | null
  event_type: string
  derived_from: string
  cost_before: number
  cost_after: number
  change_pct: number | null
  created_at: DefaultedTimestamp
  created_by_id: number | null
}
export type ProductCostHistory = Selectable<ProductCostHistoryTable>

export interface ProductPriceHistoryTable {
  id: Generated<number>
  product_price_id: number | null
  product_id: number
  cost_history_id: number
  sale_price: number
  profit_before: number
  margin_before: number
  profit_after: number
  margin_after: number
  created_at: DefaultedTimestamp
}
export type ProductPriceHistory = Selectable<ProductPriceHistoryTable>

export interface SupplierTable {
  id: Generated<number>
  legal_name: string
  broker: string | null
  address: string | null
  phone: string | null
  doc_number: string | null
  email: string | null
  accumulated_debt: Generated<number>
  credit_balance: Generated<number>
  is_archived: Generated<boolean>
  created_by: string | null
  created_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
  payment_accounts: DefaultedJson<SupplierPaymentAccount[]>
}
export type Supplier = Selectable<SupplierTable>

export interface PurchaseTable {
  id: Generated<number>
  purchase_number: string
  supplier_id: number
  supplier_name: string
  subtotal: Generated<number>
  iva_total: Generated<number>
  total: Generated<number>
  notes: string | null
  created_by: string | null
  created_by_id: number | null
  is_deleted: Generated<boolean>
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
  status: Generated<PurchaseStatus>
  carrier_name: string | null
  received_by: string | null
  received_at: NullableTimestamp
  carrier_id: number | null
  transport_cost: Generated<number>
  total_kilos: number | null
  invoice_date: DefaultedTimestamp
  invoice_number: string | null
}
export type Purchase = Selectable<PurchaseTable>

export interface PurchaseLineTable {
  id: Generated<number>
  purchase_id: number
  product_id: number
  supplier_id: number
  name: string
  packaging_id: number | null
  packaging_name: string | null
  packaging_value: number | null
  packaging_qty: Generated<number>
  unit_qty: Generated<number>
  unit_price: Generated<number>
  packaging_price: Generated<number>
  iva_rate: Generated<number>
  subtotal: Generated<number>
  iva_amount: Generated<number>
  total: Generated<number>
  created_at: DefaultedTimestamp
}
export type PurchaseLine = Selectable<PurchaseLineTable>

export interface PurchaseCreditTable {
  id: Generated<number>
  purchase_id: number
  total_amount: number
  paid_amount: Generated<number>
  balance: number
  status: Generated<CreditStatus>
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type PurchaseCredit = Selectable<PurchaseCreditTable>

export interface PurchasePaymentTable {
  id: Generated<number>
  purchase_id: number
  payment_number: string
  payment_method: PaymentMethod
  amount: number
  bank_id: number | null
  bank_name: string | null
  notes: string | null
  created_by: string | null
  created_by_id: number | null
  uuid: string | null
  created_at: DefaultedTimestamp
  source_type: string | null
  source_id: number | null
}
export type PurchasePayment = Selectable<PurchasePaymentTable>

/** Money that a supplier or a carrier gave back, on its own day. The payments keep their amounts. */
export interface PurchaseRefundTable {
  id: Generated<number>
  purchase_id: number
  is_freight: boolean
  payment_method: PaymentMethod
  amount: number
  created_at: DefaultedTimestamp
}

export interface CarrierTable {
  id: Generated<number>
  name: string
  identification: string | null
  phone: string | null
  email: string | null
  notes: string | null
  is_archived: Generated<boolean>
  created_by: string | null
  created_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type Carrier = Selectable<CarrierTable>

export interface CarrierCreditTable {
  id: Generated<number>
  carrier_id: number
  purchase_id: number
  total: number
  paid_amount: Generated<number>
  balance: number
  status: Generated<CreditStatus>
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type CarrierCredit = Selectable<CarrierCreditTable>

export interface CarrierPaymentTable {
  id: Generated<number>
  carrier_credit_id: number
  amount: number
  payment_method: CarrierPaymentMethod
  bank_id: number | null
  wallet_id: number | null
  financial_movement_id: number
  description: string | null
  created_by: string | null
  created_by_id: number | null
  created_at: DefaultedTimestamp
}
export type CarrierPayment = Selectable<CarrierPaymentTable>

export interface CashRegisterTable {
  id: Generated<number>
  balance: Generated<number>
  user_id: number | null
  opened_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
  base_amount: Generated<number>
}
export type CashRegister = Selectable<CashRegisterTable>

export interface CashRegisterLogTable {
  id: Generated<number>
  cash_register_id: number
  movement_type: CashRegisterMovementType
  direction: MovementDirection
  amount: number
  affects_balance: Generated<boolean>
  invoice_id: number | null
  payment_id: number | null
  credit_note_id: number | null
  is_credit_related: Generated<boolean>
  description: string | null
  created_by: string | null
  created_by_id: number | null
  created_at: DefaultedTimestamp
}
export type CashRegisterLog = Selectable<CashRegisterLogTable>

export interface BankTable {
  id: Generated<number>
  name: string
  account_number: string
  account_type: Generated<BankAccountType>
  balance: Generated<number>
  available_in_pos: Generated<boolean>
  is_archived: Generated<boolean>
  created_by: string
  created_by_id: number
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type Bank = Selectable<BankTable>

export interface WalletTable {
  id: Generated<number>
  name: string
  balance: Generated<number>
  is_archived: Generated<boolean>
  created_by: string
  created_by_id: number
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type Wallet = Selectable<WalletTable>

export interface FinancialMovementTable {
  id: Generated<number>
  amount: number
  movement_type: MovementType
  concept: MovementConcept
  description: string | null
  source_type: string | null
  source_id: number | null
  destination_type: string | null
  destination_id: number | null
  reference_code: string | null
  created_by: string
  created_by_id: number
  created_at: DefaultedTimestamp
}
export type FinancialMovement = Selectable<FinancialMovementTable>

export interface ExpenseTable {
  id: Generated<number>
  amount: number
  description: string
  source_type: MoneySourceType
  source_id: number
  source_name: string | null
  is_archived: Generated<boolean>
  created_by: string
  created_by_id: number
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
  is_fixed: Generated<boolean>
  fixed_expense_period_id: number | null
}
export type Expense = Selectable<ExpenseTable>

export interface FixedExpenseTable {
  id: Generated<number>
  name: string
  description: string | null
  amount: number
  period_unit: FixedExpensePeriodUnit
  period_quantity: number
  start_date: Timestamp
  numbers_ahead: number | null
  is_archived: Generated<boolean>
  created_by: string
  created_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type FixedExpense = Selectable<FixedExpenseTable>

export interface FixedExpensePeriodTable {
  id: Generated<number>
  fixed_expense_id: number
  period_number: number
  due_at: Timestamp
  amount: number
  paid_amount: number
  balance: number
  status: Generated<FixedExpensePeriodStatus>
  expense_id: number | null
  alert_id: number | null
  paid_at: NullableTimestamp
  paid_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type FixedExpensePeriod = Selectable<FixedExpensePeriodTable>

export interface DeliveryCompanyTable {
  id: Generated<number>
  name: string
  address: string | null
  phones: Generated<string>
  is_archived: Generated<boolean>
  created_by: string | null
  created_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type DeliveryCompany = Selectable<DeliveryCompanyTable>

export interface DeliveryTable {
  id: Generated<number>
  invoice_id: number | null
  ticket_number: string | null
  delivery_company_id: number
  delivery_company_name: string
  amount: number
  payment_method: DeliveryView["payment_method"]
  notes: string | null
  destination_address: string
  recipient_name: string
  cash_register_log_id: number | null
  is_archived: Generated<boolean>
  created_by: string | null
  created_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type Delivery = Selectable<DeliveryTable>

export interface CustomerAdvanceTable {
  id: Generated<number>
  customer_id: number
  amount: number
  description: string
  destination_type: MoneySourceType
  destination_id: number
  reference_code: string | null
  created_by: string | null
  created_by_id: number | null
  created_at: DefaultedTimestamp
}
export type CustomerAdvance = Selectable<CustomerAdvanceTable>

export interface UserTable {
  id: Generated<number>
  name: string
  lastname: string
  email: string
  password: string
  type: UserType
  balance: Generated<number>
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type User = Selectable<UserTable>

export interface EmployeeTable {
  id: Generated<number>
  name: string
  phone: string | null
  email: string | null
  address: string | null
  login_enabled: Generated<boolean>
  username: string | null
  password: string | null
  is_archived: Generated<boolean>
  created_by: string
  created_by_id: number
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
  user_id: number | null
  role_id: number | null
  can_view_profit: Generated<boolean>
  can_view_cash: Generated<boolean>
  can_view_product_margin: Generated<boolean>
  can_view_product_profit: Generated<boolean>
  last_login: NullableTimestamp
}
export type Employee = Selectable<EmployeeTable>

export interface RoleTable {
  id: Generated<number>
  name: string
  color: string | null
  icon: string | null
  permissions: DefaultedJson<string[]>
  is_system: Generated<boolean>
  is_editable: Generated<boolean>
  is_default: Generated<boolean>
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type Role = Selectable<RoleTable>

export interface CompanyTable {
  id: Generated<number>
  name: string
  owner_id: number
  balance: Generated<number>
  document_number: string | null
  address: string | null
  email: string | null
  phone_number: string | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
  break_even_amount: Generated<number>
  break_even_period_days: Generated<number>
}
export type Company = Selectable<CompanyTable>

export interface CustomerTable {
  id: Generated<number>
  person_type: Generated<PersonType>
  name: string
  email: string | null
  phone: string | null
  doc_number: string | null
  address: string | null
  balance: Generated<number>
  created_by: string
  created_by_id: number | null
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
  advance_balance: Generated<number>
  is_archived: Generated<boolean>
  points: Generated<number>
}
export type Customer = Selectable<CustomerTable>

export interface AppSettingTable {
  id: Generated<number>
  key: string
  value: string
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type AppSetting = Selectable<AppSettingTable>

export interface TicketSettingTable {
  id: Generated<number>
  prefix: string
  current_number: Generated<number>
  ticket_type: TicketSettingType
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type TicketSetting = Selectable<TicketSettingTable>

export interface AgreementAcceptanceTable {
  id: Generated<number>
  user_id: number
  account: string
  agreement_key: string
  version: Generated<number>
  created_by: string | null
  accepted_at: DefaultedTimestamp
}
export type AgreementAcceptance = Selectable<AgreementAcceptanceTable>

export interface AlertConfigTable {
  id: Generated<number>
  alert_type: string
  is_enabled: Generated<boolean>
  check_time: Generated<string>
  params: DefaultedJson<Record<string, unknown>>
  last_run_at: NullableTimestamp
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type AlertConfig = Selectable<AlertConfigTable>

export interface AppAlertTable {
  id: Generated<number>
  alert_type: string
  payload: Json<{ message: string } & Record<string, unknown>>
  entity_signature: string
  is_read: Generated<boolean>
  read_at: NullableTimestamp
  read_by_id: number | null
  triggered_at: DefaultedTimestamp
  created_at: DefaultedTimestamp
  updated_at: DefaultedTimestamp
}
export type AppAlert = Selectable<AppAlertTable>

export interface BackupLogTable {
  id: Generated<number>
  name: string
  full_name: string
  created_by_id: number | null
  created_at: DefaultedTimestamp
}
export type BackupLog = Selectable<BackupLogTable>

/** Every table of the database, as the query builder sees it. */
export interface Database {
  sale_invoices: SaleInvoiceTable
  sale_invoice_lines: SaleInvoiceLineTable
  sale_payments: SalePaymentTable
  sale_credits: SaleCreditTable
  credit_notes: CreditNoteTable
  credit_note_lines: CreditNoteLineTable
  correction_sources: CorrectionSourceTable
  sale_status_history: SaleStatusHistoryTable
  operation_idempotency_keys: OperationIdempotencyKeyTable
  request_keys: RequestKeyTable
  products: ProductTable
  product_prices: ProductPriceTable
  packagings: PackagingTable
  categories: CategoryTable
  combo_components: ComboComponentTable
  inventory_movements: InventoryMovementTable
  product_cost_history: ProductCostHistoryTable
  product_price_history: ProductPriceHistoryTable
  suppliers: SupplierTable
  purchases: PurchaseTable
  purchase_lines: PurchaseLineTable
  purchase_credits: PurchaseCreditTable
  purchase_payments: PurchasePaymentTable
  purchase_refunds: PurchaseRefundTable
  carriers: CarrierTable
  carrier_credits: CarrierCreditTable
  carrier_payments: CarrierPaymentTable
  cash_register: CashRegisterTable
  cash_register_log: CashRegisterLogTable
  banks: BankTable
  wallets: WalletTable
  financial_movements: FinancialMovementTable
  expenses: ExpenseTable
  fixed_expenses: FixedExpenseTable
  fixed_expense_periods: FixedExpensePeriodTable
  delivery_companies: DeliveryCompanyTable
  deliveries: DeliveryTable
  customer_advances: CustomerAdvanceTable
  users: UserTable
  employees: EmployeeTable
  roles: RoleTable
  companies: CompanyTable
  customers: CustomerTable
  app_settings: AppSettingTable
  ticket_settings: TicketSettingTable
  agreement_acceptances: AgreementAcceptanceTable
  alert_configs: AlertConfigTable
  app_alerts: AppAlertTable
  backup_logs: BackupLogTable
}
