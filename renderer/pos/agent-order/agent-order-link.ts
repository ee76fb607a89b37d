import type { AgentOrder } from "../../../common/sales/agent-orders.ts"
import { bridge } from "../../shell/bridge.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { getAgentOrder, linkAgentOrderTicket } from "../../shell/sales-agent/agent-orders.ts"
import type { LoadedAgentOrder } from "../pos-store.ts"

/** Answers whether the order has its ticket already, and tells the cashier which. */
export async function tellIfTaken({ ticket }: AgentOrder): Promise<boolean> {
  if (!ticket || ticket.is_voided) return false
  const taken = `Este pedido del agente ya está registrado en el ticket ${ticket.number}.`
  await bridge().dialog.alert(taken, "warning", "Pedido ya tomado")
  return true
}

/** Longer than a service that is there takes to answer. */
const PATIENCE_MS = 5000

/** Every till hears of a new order, and two may have loaded it. A service that can't say keeps nobody from selling. */
export async function isTakenMeanwhile({ id }: LoadedAgentOrder): Promise<boolean> {
  const order = await getAgentOrder(id, AbortSignal.timeout(PATIENCE_MS)).catch(() => undefined)
  return order !== undefined && tellIfTaken(order)
}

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
