/*
 * Brings a stored ticket back into the cart for editing. The ticket is read first, then its
 * customer, and the cashier's cart is replaced in the last step, so a failure on the way leaves
 * the till untouched. A ticket that is missing, deleted or fails to load ends in one shared alert,
 * while a pending change or a cart that may not be replaced returns false without it.
 */
import type { ConsolidatedLine } from "../../../common/sales/consolidated-invoice.ts"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { bridge } from "../../shell/bridge.ts"
import { getCustomerById, toPosCustomer } from "../../shell/customers/customer-service.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { type CartItem, generateCartItemId } from "../cart/cart-item.ts"
import { type EditingTicket, usePOSStore } from "../pos-store.ts"
import { refuseWhileChangeIsPending } from "./pending-changes.ts"
import { mayGiveUpSale } from "./sale-in-hand.ts"

/**
 * Drops two fields that the cart line doesn't take, gives each line a fresh cart id and turns an
 * absent note into null.
 */
const convertLinesToCartItems = (lines: readonly ConsolidatedLine[]): CartItem[] =>
  lines.map(({ packaging_value: _units, combo_recipe: _recipe, ...line }) => ({
    ...line,
    id: generateCartItemId(),
    note: line.note ?? null,
  }))

/** The ticket's own record of its customer does when the customer cannot be read. */
async function customerOf({ customerId, customerName }: EditingTicket): Promise<PosCustomer | null> {
  if (customerId === null) return null
  // A failed lookup counts as no record, so the id and name kept on the ticket are used instead.
  const record = await getCustomerById(customerId).catch(() => undefined)
  return toPosCustomer(record ?? { id: customerId, name: customerName })
}

/** Puts a ticket in the cart, in edit mode. On false the till is as it was, and the cashier knows why. */
export async function loadTicket(ticketId: number, mayReplaceCart = mayGiveUpSale): Promise<boolean> {
  let problem: string
  try {
    if (await refuseWhileChangeIsPending(ticketId, "editarla de nuevo")) return false
    const { invoice, message } = await bridge().tickets.getConsolidated(ticketId)
    if (invoice && !invoice.isDeleted) {
      const { lines, ...ticket } = invoice
      const customer = await customerOf(ticket)
      // Asked after everything has been read: a ticket that can't be loaded never costs the
      // cashier the current cart.
      if (!(await mayReplaceCart())) return false
      usePOSStore.getState().loadTicketForEdit(ticket, convertLinesToCartItems(lines), customer)
      return true
    }
    // An invoice that gets here is a deleted one; without an invoice, the server's message is
    // shown if there is one.
    problem = invoice
      ? `No se puede editar ${invoice.ticketType === "ORDER" ? "un pedido anulado" : "una venta anulada"}`
      : message || "No se pudo cargar el ticket"
  } catch (failure) {
    console.error("Error al cargar ticket para edición:", failure)
    problem = failureText(failure, "Error desconocido")
  }
  await bridge().dialog.alert(problem, "error", "Error")
  return false
}

export const useEditTicket = () => ({ loadTicket })
