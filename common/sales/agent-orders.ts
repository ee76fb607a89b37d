// Orders that the sales agent closes in its chats with customers. Only the cloud service keeps them.

export type AgentOrderStatus = "pending" | "taken" | "dismissed"

/** Money and quantities come as numbers or as text. */
type Figure = number | string

/** At the price that was quoted to the customer. */
export interface AgentOrderLine {
  product_id: number | null
  name: string
  quantity: Figure
  unit_price: Figure
  total: Figure
}

/** The ticket that was made from an order. A voided one no longer ties it. */
export interface AgentOrderTicket {
  /** The invoice's id, which opens it. */
  id: number
  number: string
  /** "ORDER", "SALE", "LOAN" and others. */
  type: string
  is_credit: boolean
  is_voided: boolean
}

export interface AgentOrder {
  id: number
  /** "P-1042" */
  reference: string
  /** "telegram", "whatsapp", "whatsapp-web"; others may come. */
  channel: string
  /** The business's own account there: for WhatsApp a phone number. */
  channel_account: string | null
  /** Of the chat itself, where the channel shares it. */
  chat_phone: string | null
  chat_display_name: string | null
  /** What the customer told the agent. */
  customer_name: string | null
  customer_phone: string | null
  items: AgentOrderLine[]
  items_count: number
  total: Figure
  /** "recoger" is picked up at the business; anything else is delivered. */
  delivery_mode: string
  delivery_address: string | null
  payment_method: string | null
  notes: string | null
  status: AgentOrderStatus
  /** A dismissed order that the customer called off in the chat. */
  cancelled_by_customer: boolean
  status_changed_by: string | null
  status_changed_at: string | null
  status_note: string | null
  customer_updated_at: string | null
  /** A change that was asked for after the order had been taken. */
  customer_request: string | null
  customer_request_at: string | null
  created_at: string
  ticket: AgentOrderTicket | null
}

export interface AgentOrdersSummary {
  pending_count: number
  pending_total: Figure
  taken_count: number
  taken_total: Figure
  dismissed_count: number
}

export interface AgentOrdersPage {
  items: AgentOrder[]
  /** Of all pages. */
  total_count: number
  summary: AgentOrdersSummary
}

export interface AgentOrdersQuery {
  status: AgentOrderStatus | "all"
  /** Both days or neither. */
  from: string
  to: string
  search: string
  /** From 1. */
  page: number
  limit: number
}
