import type {
  AgentOrder,
  AgentOrderStatus,
  AgentOrdersPage,
  AgentOrdersQuery,
} from "../../../common/sales/agent-orders.ts"
import { api, payloadOf } from "../http/api.ts"

export const getAgentOrders = ({ status, from, to, search, page, limit }: AgentOrdersQuery) =>
  payloadOf(
    api.get<AgentOrdersPage>("/sales-agent-orders", {
      params: {
        status,
        ...(from && to && { from, to }),
        search: search.trim() || undefined,
        page: page || undefined,
        limit: limit || undefined,
      },
    }),
  )

export const getAgentOrder = (id: number) => payloadOf(api.get<AgentOrder>(`/sales-agent-orders/${id}`))

export const updateAgentOrderStatus = (id: number, change: { status: AgentOrderStatus; note?: string }) =>
  api.patch(`/sales-agent-orders/${id}/status`, change)

export const linkAgentOrderTicket = (id: number, invoiceId: number) =>
  api.post(`/sales-agent-orders/${id}/link-ticket`, { sale_invoice_id: invoiceId })
