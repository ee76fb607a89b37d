export interface DeliveryCompanyView {
  id: number
  name: string
  address: string | null
  phones: string[]
  is_archived: boolean
}

/** The business pays the courier now out of the register, or the recipient pays at the door. */
export const DELIVERY_PAYMENT_METHODS = ["cash_register", "on_delivery"] as const

export interface DeliveryView {
  id: number
  invoice_id: number | null
  ticket_number: string | null
  delivery_company_id: number
  /** As it was called when the delivery was made. */
  delivery_company_name: string
  /** The courier's fee. */
  amount: number
  payment_method: (typeof DELIVERY_PAYMENT_METHODS)[number]
  notes: string | null
  destination_address: string
  recipient_name: string
  /** Voided. */
  is_archived: boolean
  created_by: string | null
  created_at: string
}

/** What a sale already knows of its delivery. */
export interface DeliveryPrefill {
  invoice_id: number
  ticket_number: string
  customer_name: string | null
  customer_address: string | null
  has_customer: boolean
}
