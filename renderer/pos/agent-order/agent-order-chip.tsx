/*
 * Shows which agent order the cart came from, and nothing while the store holds none. The phone is
 * left out when it is empty. The button calls the store's clearCart, so it acts on the cart and
 * not just on this chip.
 */
import { Bot, X } from "lucide-react"
import { formatPhone } from "../../shell/sales-agent/agent-customer.ts"
import { usePOSStore } from "../pos-store.ts"

export function AgentOrderChip() {
  const order = usePOSStore((store) => store.agentOrder)
  if (!order) return null
  const label = "Quitar el pedido del agente del carrito"
  return (
    <span className="till-state is-info" role="status">
      <Bot aria-hidden />
      <span className="cut">
        Pedido del agente {order.reference}
        <span className="font-normal max-xl:hidden">
          {` · ${order.customer_label}`}
          {order.phone && ` · ${formatPhone(order.phone)}`}
        </span>
      </span>
      <button type="button" title={label} aria-label={label} onClick={usePOSStore.getState().clearCart}>
        <X aria-hidden />
      </button>
    </span>
  )
}
