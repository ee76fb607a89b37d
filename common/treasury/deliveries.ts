export interface DeliveryCompanyView {
  id: number
  name: string
  address: string | null
  phones: string[]
  is_archived: boolean
}

export type DeliveryCompanyBody = Pick<DeliveryCompanyView, "name" | "address" | "phones">

/** The longest texts, in characters, of a company and of a delivery. */
export const MAX_NAME = 120
export const MAX_ADDRESS = 250
export const MAX_PHONE = 30
export const MAX_NOTES = 500

/** The business pays the courier now out of the register, or the recipient pays at the door. */
export const DELIVERY_PAYMENT_METHODS = ["cash_register", "on_delivery"] as const
export type DeliveryPaymentMethod = (typeof DELIVERY_PAYMENT_METHODS)[number]

export interface DeliveryView {
  id: number
  invoice_id: number | null
  ticket_number: string | null
  delivery_company_id: number
  /** As it was called when the delivery was made. */
  delivery_company_name: string
  /** The courier's fee. */
  amount: number
  payment_method: DeliveryPaymentMethod
  notes: string | null
  destination_address: string
  recipient_name: string
  /** Voided. */
  is_archived: boolean
  created_by: string | null
  created_at: string
}

export type DeliveryBody = Pick<
  DeliveryView,
  | "invoice_id"
  | "delivery_company_id"
  | "amount"
  | "payment_method"
  | "notes"
  | "destination_address"
  | "recipient_name"
>

/** What a sale already knows of its delivery. */
export interface DeliveryPrefill {
  invoice_id: number
  ticket_number: string
  customer_name: string | null
  customer_address: string | null
  has_customer: boolean
}
