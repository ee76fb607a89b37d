import { bridge } from "../../shell/bridge.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { linkAgentOrderTicket } from "../../shell/sales-agent/agent-orders.ts"
import type { LoadedAgentOrder } from "../pos-store.ts"

const warnUnlinked = ({ reference }: LoadedAgentOrder, why: string) =>
  bridge().dialog.alert(
    `${why}\n\nEl pedido quedó registrado; márcalo como tomado en Informes → Agente (${reference}).`,
    "warning",
    "Pedido del agente sin enlazar",
  )

/** Tells the agent which ticket its order became. The ticket stays saved whatever comes of this. */
export async function linkAgentOrderAfterCreate(order: LoadedAgentOrder, invoiceId: number) {
  try {
    await linkAgentOrderTicket(order.id, invoiceId)
  } catch (failure) {
    await warnUnlinked(order, failureText(failure, "No se pudo enlazar el pedido con el agente."))
  }
}

export const warnQueuedAgentOrder = (order: LoadedAgentOrder) =>
  warnUnlinked(order, "Sin conexión, el pedido aún no tiene un ticket que enlazar con el agente.")
