import type { CarrierPaymentMethod, CreditStatus } from "../enumerations.ts"

export interface CarrierContact {
  name: string
  identification: string | null
  phone: string | null
  email: string | null
  notes: string | null
}

/** Somebody who brings purchases to the shop and is owed the freight. */
export interface Carrier extends CarrierContact {
  id: number
  is_archived: boolean
  created_by: string | null
  created_by_id: number | null
  created_at: string
  updated_at: string
  pending_balance: number
  /** How many purchases they have brought. */
  total_purchases: number
}

export interface FreightCredit {
  id: number
  purchase_id: number
  purchase_sale_number: string
  total: number
  paid_amount: number
  balance: number
  status: CreditStatus
  created_at: string
}

export interface FreightPayment {
  id: number
  carrier_credit_id: number
  amount: number
  payment_method: CarrierPaymentMethod
  bank: { id: number; name: string } | null
  wallet: { id: number; name: string } | null
  description: string | null
  created_at: string
  created_by: string | null
}

/** A row of `GET /carrier-payments`. */
export interface CarrierPaymentView extends FreightPayment {
  carrier_id: number
  carrier_name: string
}

export interface DetailedCarrier extends Carrier {
  /** Without what came back. */
  paid_total: number
  /** Newest first, as the payments, of which these are the last ten. */
  credits: FreightCredit[]
  recent_payments: FreightPayment[]
}

export interface CarriersAnalytic {
  total_active: number
  total_pending_debt: number
  total_paid_today: number
}

export interface CarrierPaymentInput {
  carrier_credit_id: number
  amount: number
  payment_method: CarrierPaymentMethod
  description?: string
  bank_id?: number
  wallet_id?: number
  client_operation_id?: string
}

export interface CarrierPaymentResult {
  payment_id: number
  credit_status: CreditStatus
  credit_balance: number
  message: string
}
