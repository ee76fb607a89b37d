import { bridge } from "../../shell/bridge.ts"

const has = (ids: readonly number[], ticketId: number) => ids.includes(ticketId)

/**
 * Whether a change that was just sent lies on this machine's disk. Only then may the till call it done before its
 * answer: it arrives, or its person hears that it didn't, whatever happens to this window. A server keeps none.
 */
export async function isKept(ticketId: number): Promise<boolean> {
  const { pendingEditInvoiceIds, pendingPaymentInvoiceIds } = await bridge().outbox.getStatus()
  return has(pendingEditInvoiceIds, ticketId) || has(pendingPaymentInvoiceIds, ticketId)
}

/** While a ticket's change is on its way the server knows it as it was: it is neither edited again nor collected. */
export async function refuseWhileChangeIsPending(ticketId: number, inOrderTo: string): Promise<boolean> {
  const { enabled, pendingEditInvoiceIds, pendingPaymentInvoiceIds } = await bridge().outbox.getStatus()
  if (!enabled) return false
  const { alert } = bridge().dialog
  if (has(pendingPaymentInvoiceIds, ticketId)) {
    await alert(
      "Esta venta ya está cobrada: espera a que su cobro sincronice antes de hacer otro cambio.",
      "warning",
      "Cobro pendiente",
    )
    return true
  }
  if (!has(pendingEditInvoiceIds, ticketId)) return false
  await alert(
    `Hay cambios de esta venta pendientes de sincronizar; espera a que sincronice para ${inOrderTo}.`,
    "warning",
    "Edición pendiente",
  )
  return true
}
