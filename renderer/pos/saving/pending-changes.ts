import { bridge } from "../../shell/bridge.ts"

const has = (ids: readonly number[], ticketId: number) => ids.includes(ticketId)

/**
 * Whether a change that was just sent is on this machine's disk. Only then may the till show it as done before the
 * answer comes: even if this window closes, the change is sent again, or its cashier is told that it was refused. On a
 * server the answer is always no: it has no outbox.
 */
export async function isKept(ticketId: number): Promise<boolean> {
  const { pendingEditInvoiceIds, pendingPaymentInvoiceIds } = await bridge().outbox.getStatus()
  return has(pendingEditInvoiceIds, ticketId) || has(pendingPaymentInvoiceIds, ticketId)
}

/** Without this an owner would wait forever for somebody who was dismissed. */
function adviseOnAbsent(names: readonly string[], isEdited: boolean) {
  if (names.length === 0) return ""
  const elsewhere = isEdited
    ? ". En otro equipo le faltan estos cambios."
    : ", o cobrar la venta en otro equipo."
  return ` Lo que falta por enviar espera a que inicie sesión en este equipo: ${names.join(", ")}. Si ya no trabaja en el negocio, el dueño puede restaurar su acceso en "Empleados"${elsewhere}`
}

/** While a change of a ticket is on its way the server has the old ticket: nobody may edit or collect that. */
export async function refuseWhileChangeIsPending(ticketId: number, inOrderTo: string): Promise<boolean> {
  const { enabled, pendingEditInvoiceIds, pendingPaymentInvoiceIds, ticketsAwaitingSignIn } =
    await bridge().outbox.getStatus()
  if (!enabled) return false
  const absent = ticketsAwaitingSignIn.filter(({ id }) => id === ticketId).map(({ name }) => name)
  const isEdited = has(pendingEditInvoiceIds, ticketId)
  const warn = (message: string, title: string) =>
    bridge().dialog.alert(message + adviseOnAbsent([...new Set(absent)], isEdited), "warning", title)
  if (has(pendingPaymentInvoiceIds, ticketId)) {
    await warn(
      "Esta venta ya está cobrada: espera a que su cobro sincronice antes de hacer otro cambio.",
      "Cobro pendiente",
    )
    return true
  }
  if (!isEdited) return false
  await warn(
    `Hay cambios de esta venta pendientes de sincronizar; espera a que sincronice para ${inOrderTo}.`,
    "Edición pendiente",
  )
  return true
}
