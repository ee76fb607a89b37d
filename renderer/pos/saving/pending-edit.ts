import { bridge } from "../../shell/bridge.ts"

/** While a ticket's edit waits in the outbox the server knows its old lines: it is neither edited again nor collected. */
export async function refuseWhileEditIsPending(ticketId: number, inOrderTo: string): Promise<boolean> {
  const { enabled, pendingEditInvoiceIds } = await bridge().outbox.getStatus()
  if (!enabled || !pendingEditInvoiceIds.includes(ticketId)) return false
  await bridge().dialog.alert(
    `Hay cambios de esta venta pendientes de sincronizar; espera a que sincronice para ${inOrderTo}.`,
    "warning",
    "Edición pendiente",
  )
  return true
}
