import type { AgentOrder } from "../../../common/sales/agent-orders.ts"
import { bridge } from "../../shell/bridge.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { getAgentOrder, linkAgentOrderTicket } from "../../shell/sales-agent/agent-orders.ts"
import type { LoadedAgentOrder } from "../pos-store.ts"

/** Once its ticket is voided, an order may get another one. */
const ticketOf = ({ ticket }: AgentOrder) => (ticket?.is_voided ? null : ticket)

/** Answers whether the order has its ticket already, and tells the cashier which. */
export async function tellIfTaken(order: AgentOrder): Promise<boolean> {
  const ticket = ticketOf(order)
  if (!ticket) return false
  const taken = `Este pedido del agente ya está registrado en el ticket ${ticket.number}.`
  await bridge().dialog.alert(taken, "warning", "Pedido ya tomado")
  return true
}

/** A service that is there answers sooner than this. */
const PATIENCE_MS = 5000

/** Reads the order again. If the service doesn't answer, the till sells all the same. */
const readNow = ({ id }: LoadedAgentOrder) =>
  getAgentOrder(id, AbortSignal.timeout(PATIENCE_MS)).catch(() => undefined)

/** Whether another till, which had loaded the same order, has saved it meanwhile. */
export async function isTakenMeanwhile(loaded: LoadedAgentOrder): Promise<boolean> {
  const order = await readNow(loaded)
  return order !== undefined && tellIfTaken(order)
}

const warnUnlinked = ({ reference }: LoadedAgentOrder, why: string) =>
  bridge().dialog.alert(
    `${why}\n\nEl pedido quedó registrado; márcalo como tomado en Informes → Agente (${reference}).`,
    "warning",
    "Pedido del agente sin enlazar",
  )

/**
 * Tells the agent which ticket its order became. The ticket stays saved even if this fails, or if another till has
 * saved the same order in the same moment.
 */
export async function linkAgentOrderAfterCreate(order: LoadedAgentOrder, invoiceId: number) {
  const now = await readNow(order)
  const other = now && ticketOf(now)
  if (other && other.id !== invoiceId) {
    const twice = `El pedido ${order.reference} del agente también quedó en el ticket ${other.number}: anula uno de los dos.`
    return bridge().dialog.alert(twice, "warning", "Pedido tomado dos veces")
  }
  try {
    await linkAgentOrderTicket(order.id, invoiceId)
  } catch (failure) {
    await warnUnlinked(order, failureText(failure, "No se pudo enlazar el pedido con el agente."))
  }
}

export const warnQueuedAgentOrder = (order: LoadedAgentOrder) =>
  warnUnlinked(order, "Sin conexión, el pedido aún no tiene un ticket que enlazar con el agente.")
