/*
 * Reads and changes the sales agent's orders over HTTP. Both reads pass their orders through
 * tidied, so callers meet null instead of a blank text; the two changes hand back what the api
 * call gives.
 */
import type {
  AgentOrder,
  AgentOrderStatus,
  AgentOrdersPage,
  AgentOrdersQuery,
} from "../../../common/sales/agent-orders.ts"
import { api, payloadOf } from "../http/api.ts"

/** Much of an order was typed in a chat: a blank text counts as none. */
const tidied = (order: AgentOrder): AgentOrder => {
  // Only the order's own fields are tidied; texts inside a nested list or object stay as they
  // came.
  const fields = Object.entries(order).map(([name, value]) => [
    name,
    typeof value === "string" ? value.trim() || null : value,
  ])
  return Object.fromEntries(fields)
}

export async function getAgentOrders({ status, from, to, search, page, limit }: AgentOrdersQuery) {
  // The dates go only as a pair. A blank search, page 0 and limit 0 become undefined, so they
  // count as not given.
  const params = {
    status,
    ...(from && to && { from, to }),
    search: search.trim() || undefined,
    page: page || undefined,
    limit: limit || undefined,
  }
  const found = await payloadOf(api.get<AgentOrdersPage>("/sales-agent-orders", { params }))
  return { ...found, items: found.items.map(tidied) }
}

export const getAgentOrder = async (id: number, signal?: AbortSignal) =>
  tidied(await payloadOf(api.get<AgentOrder>(`/sales-agent-orders/${id}`, { signal })))

export const updateAgentOrderStatus = (id: number, change: { status: AgentOrderStatus; note?: string }) =>
  api.patch(`/sales-agent-orders/${id}/status`, change)

export const linkAgentOrderTicket = (id: number, invoiceId: number) =>
  api.post(`/sales-agent-orders/${id}/link-ticket`, { sale_invoice_id: invoiceId })
