/*
 * Words the system notifications about the agent's orders and hands them to the desktop. For an
 * order of this branch, the order is first fetched by the event's id, so that the body shows its
 * own figures; for another branch's order the fields of the event must do. Both ways share the
 * titles and bodyOf, and end in showSystemNotification.
 */
import { formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import type { SystemNotification } from "../../../common/machine/system-notification.ts"
import type { AgentOrder } from "../../../common/sales/agent-orders.ts"
import { AGENT_ORDERS_REPORT_PATH } from "./agent-access.ts"
import type { AgentOrderEvent, AgentOrderEventKind } from "./agent-order-events.ts"
import { getAgentOrder } from "./agent-orders.ts"

/** Leads to the drawer of notifications over the present page. */
export const OPEN_NOTIFICATIONS_ROUTE = "/dashboard?notifications=open"

export const SYSTEM_TITLE: Record<AgentOrderEventKind, string> = {
  created: "Nuevo pedido del agente",
  updated: "Pedido actualizado por el cliente",
  cancelled: "El cliente canceló su pedido",
  request: "El cliente pide un cambio",
}

type Ordered = Pick<AgentOrder, "customer_name" | "chat_display_name" | "total" | "items_count">

/**
 * Without figures the reference stands alone, or a general sentence if that is empty too.
 * Otherwise empty parts drop out: with no products and no reference, only the customer and the
 * total are left.
 */
const bodyOf = ({ reference }: AgentOrderEvent, order: Ordered | null) => {
  if (!order) return reference ? `Pedido ${reference}` : "Revisa los pedidos del agente."
  const who = order.customer_name?.trim() || order.chat_display_name?.trim() || "Un cliente"
  const products = order.items_count > 0 && formatCount(order.items_count, "producto", "productos")
  return [who, formatCurrency(order.total), products, reference].filter(Boolean).join(" · ")
}

export const agentSystemNotification = (
  event: AgentOrderEvent,
  order: Ordered | null,
): SystemNotification => ({
  title: SYSTEM_TITLE[event.kind],
  body: bodyOf(event, order),
  route: AGENT_ORDERS_REPORT_PATH + (event.order_id ? `?order=${event.order_id}` : ""),
})

/** Another branch's order can't be opened here: the drawer says which branch it belongs to. */
export function otherBranchSystemNotification(event: AgentOrderEvent): SystemNotification {
  // A missing total means that the event brings no figures, so the order stays null. With a total
  // of 5000 and no count, items_count is 0 and the body leaves the products out.
  const { total, customer_name = null, items_count = 0, company_name = "otra sucursal" } = event
  const order = total === undefined ? null : { total, customer_name, items_count, chat_display_name: null }
  return {
    title: `${SYSTEM_TITLE[event.kind]} · ${company_name}`,
    body: bodyOf(event, order),
    route: OPEN_NOTIFICATIONS_ROUTE,
  }
}

/** A desktop that shows none is no failure: the window has its own notice. */
export const showSystemNotification = async (notification: SystemNotification): Promise<void> => {
  await window.api?.notifications.show(notification).catch(() => {})
}

/** With the order's own figures when they can be read. */
export async function showAgentSystemNotification(event: AgentOrderEvent): Promise<void> {
  // A failed read gives null instead of throwing, so the notification still goes out, with the
  // reference or the general sentence as its body.
  const order = event.order_id ? await getAgentOrder(event.order_id).catch(() => null) : null
  await showSystemNotification(agentSystemNotification(event, order))
}
