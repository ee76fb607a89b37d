import type { CreditStatus } from "../enumerations.ts"
import type { Tender } from "./tender.ts"

// What changes the money of a sale after its collection.

/** An instalment on a sale's credit. */
export interface CreditPaymentRequest {
  invoice_id: number
  amount: number
  payment_method: "CASH" | "TRANSFER"
  bank_id?: number | null
  bank_name?: string | null
  client_operation_id?: string | null
}

export interface CreditPaymentOutcome {
  payment_id: number
  credit_status: CreditStatus
  credit_balance: number
}

/** What a sale still owes; the status is null for a sale without a credit. */
export interface SaleSettlement {
  sale_balance: number
  credit_status: CreditStatus | null
}

export interface PaymentReversalRequest {
  payment_id: number
  reason?: string | null
  client_operation_id?: string | null
}

export interface PaymentReversalOutcome extends SaleSettlement {
  payment_id: number
  reversed_amount: number
}

/** Collects what a sale still owes, or part of it. */
export interface SaleCollectRequest {
  invoice_id: number
  payments: Tender[]
  client_operation_id?: string | null
}

export interface SaleCollectOutcome extends SaleSettlement {
  /** In the order of the tenders. */
  payment_ids: number[]
}
