import { api, payloadOf } from "../http/api.ts"

/** What the sales agent took in a chat; only the cloud service has these. */
export interface AgentOrder {
  id: number
  reference: string
  /** The ticket that was made from it. */
  ticket: { number: string; is_voided: boolean } | null
  /** At the prices quoted to the customer. Numbers may arrive as text. */
  items: { product_id: number | null; name: string; quantity: number | string; unit_price: number | string }[]
  customer_name: string | null
  chat_display_name: string | null
  customer_phone: string | null
  chat_phone: string | null
}

export const getAgentOrder = (id: number) => payloadOf(api.get<AgentOrder>(`/sales-agent-orders/${id}`))

export const linkAgentOrderTicket = (id: number, invoiceId: number) =>
  api.post(`/sales-agent-orders/${id}/link-ticket`, { sale_invoice_id: invoiceId })

export const customerLabel = (order: AgentOrder) =>
  order.customer_name?.trim() || order.chat_display_name?.trim() || "Cliente sin nombre"

export const contactPhone = (order: AgentOrder) =>
  order.customer_phone?.trim() || order.chat_phone?.trim() || null
