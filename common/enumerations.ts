/** The value sets that the database, the services and the windows share, each in its stored order. */

export type TicketType = "ORDER" | "SALE"
export type NoteType = "CREDIT" | "DEBIT"
export type OperationType = "FULL_VOID" | "PARTIAL_VOID" | "ADDITION"
/**
 * Partly paid is PARTIAL here but PARTIALLY_PAID in `FixedExpensePeriodStatus`, so one check can't
 * serve both.
 */
export type CreditStatus = "PENDING" | "PARTIAL" | "PAID"
export type PaymentMethod = "CASH" | "TRANSFER" | "CREDIT" | "ADVANCE"
export type SaleStatusEventType =
  "CREATED" | "COLLECTED" | "CREDIT_OPENED" | "INSTALLMENT" | "PAID" | "VOIDED"
/** "fixed": one of the product's price levels; "manual": typed at the till. */
export type PriceMode = "fixed" | "manual"

/**
 * A presentation has no type of its own: its `parent_id` tells it apart.
 */
export type ProductType = "SIMPLE" | "COMBO"
/**
 * Archiving is no status here, though it has its own inventory reason and idempotency operation.
 */
export type PurchaseStatus = "PENDING" | "RECEIVED"
/**
 * Not interchangeable with `MoneySourceType`, which writes "cash_register", "bank" and "wallet":
 * going from one to the other takes a mapping.
 */
export type CarrierPaymentMethod = "CASH" | "BANK" | "WALLET"

export type UserType = "employee" | "manager" | "owner" | "superadmin"
export type PersonType = "INDIVIDUAL" | "COMPANY"
export type TicketSettingType =
  "ORDER" | "SALE" | "CREDIT_NOTE" | "DEBIT_NOTE" | "PURCHASE" | "PURCHASE_PAYMENT"

export type BankAccountType = "savings" | "checking"
export type MovementType = "INCOME" | "EXPENSE" | "TRANSFER"
/**
 * TRANSFER is a concept, a movement type and a payment method, so the bare text doesn't tell which
 * set it belongs to.
 */
export type MovementConcept =
  | "INITIAL_BALANCE"
  | "SALE_PAYMENT"
  | "CASH_REGISTER_CLOSE"
  | "TRANSFER"
  | "PURCHASE_PAYMENT"
  | "EXPENSE_PAYMENT"
  | "TAX_PAYMENT"
  | "PAYROLL"
  | "REFUND"
  | "PAYMENT_REVERSAL"
  | "ADJUSTMENT"
  | "CARRIER_PAYMENT"
  | "CUSTOMER_ADVANCE"
  | "OTHER"

/** Where money is taken from or put to; a cash register is always the acting user's own. */
export type MoneySourceType = (typeof MONEY_SOURCE_TYPES)[number]
/**
 * `as const` keeps the three literals from which `MoneySourceType` is made; without it that type
 * would widen to any string.
 */
export const MONEY_SOURCE_TYPES = ["cash_register", "bank", "wallet"] as const
export type MovementDirection = "IN" | "OUT"
/**
 * Shares names such as REFUND and PURCHASE_PAYMENT with `MovementConcept`, but the sets are
 * separate: a value added to one doesn't reach the other.
 */
export type CashRegisterMovementType =
  | "CASH_RECEIVED"
  | "CASH_PAYMENT"
  | "CREDIT_PAYMENT"
  | "CASH_CHANGE"
  | "CREDIT_NOTE_FULL_VOID"
  | "CREDIT_NOTE_PARTIAL_VOID"
  | "DEBIT_NOTE"
  | "PAYMENT_REVERSAL"
  | "ADMIN_ADJUSTMENT"
  | "CUSTOMER_ADVANCE"
  | "CASH_TRANSFER_OUT"
  | "CASH_TRANSFER_IN"
  | "CASH_OVERAGE"
  | "CASH_SHORTAGE"
  | "EXPENSE"
  | "VOID_EXPENSE"
  | "DELIVERY_PAYMENT"
  | "VOID_DELIVERY_PAYMENT"
  | "PURCHASE_PAYMENT"
  | "REFUND"
  | "CARRIER_PAYMENT"

/**
 * Finer than the idempotency operations in one place: a SALE_EDIT there is split here into
 * SALE_EDIT_CREDIT and SALE_EDIT_DEBIT.
 */
export type InventoryMovementReason =
  | "SALE"
  | "SALE_EDIT_CREDIT"
  | "SALE_EDIT_DEBIT"
  | "SALE_VOID"
  | "PURCHASE_RECEIVE"
  | "PURCHASE_EDIT"
  | "PURCHASE_ARCHIVE"
  | "MANUAL_ADJUSTMENT"
  | "BULK_IMPORT"
  | "INITIAL_LOAD"

/** Operations that claim an idempotency key. */
export type IdempotencyOperationType =
  | "SALE_PAYMENT"
  | "SALE_EDIT"
  | "SALE_VOID"
  | "PURCHASE_CREATE"
  | "PURCHASE_EDIT"
  | "PURCHASE_RECEIVE"
  | "PURCHASE_ARCHIVE"
  | "PURCHASE_PAYMENT"
  | "CREDIT_PAYMENT"
  | "PAYMENT_REVERSAL"
  | "ORDER_CREATE"

/**
 * `Temporal` knows the first four as units. "semimonthly" and "end_of_month" it does not, so they
 * can't be handed to it as they are.
 */
export const PERIOD_UNITS = ["hour", "day", "week", "month", "semimonthly", "end_of_month"] as const
export type FixedExpensePeriodUnit = (typeof PERIOD_UNITS)[number]
export type FixedExpensePeriodStatus = "PENDING" | "PARTIALLY_PAID" | "PAID"
