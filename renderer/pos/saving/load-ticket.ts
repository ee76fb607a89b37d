import { sum } from "../../../common/amounts.ts"
import type { ConsolidatedInvoice, ConsolidatedLine } from "../../../common/sales/consolidated-invoice.ts"
import type { TicketLineView } from "../../../common/sales/ticket-view.ts"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { bridge } from "../../shell/bridge.ts"
import { getCustomerById, toPosCustomer } from "../../shell/customers/customer-service.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { type CartItem, generateCartItemId, withFigures } from "../cart/cart-item.ts"
import { type EditingTicket, usePOSStore } from "../pos-store.ts"
import { refuseWhileChangeIsPending } from "./pending-changes.ts"
import { mayGiveUpSale } from "./sale-in-hand.ts"

const convertLinesToCartItems = (lines: readonly ConsolidatedLine[]): CartItem[] =>
  lines.map(({ packaging_value: _units, combo_recipe: _recipe, ...line }) => ({
    ...line,
    id: generateCartItemId(),
    note: line.note ?? null,
  }))

/** The dishes of a line whose notes differ, each with its own. */
function partByNote(line: CartItem, ordered: readonly TicketLineView[]): CartItem[] {
  const dishes = ordered.filter(({ name }) => name === line.name)
  const isWhole = sum(dishes.map(({ quantity }) => quantity)).equals(line.quantity)
  if (!isWhole || new Set(dishes.map(({ note }) => note || null)).size < 2) return [line]
  return dishes.map(({ quantity, price, note = null }) =>
    withFigures({ ...line, id: generateCartItemId(), quantity, price, note }),
  )
}

/**
 * The cart that a ticket is edited with. The service joins an order's lines of one product under the first one's note;
 * the kitchen would cook them all that way, and those that it has made once more.
 */
export async function readCartOf({ id, ticketType, lines }: ConsolidatedInvoice): Promise<CartItem[]> {
  const cart = convertLinesToCartItems(lines)
  if (ticketType !== "ORDER") return cart
  const { ticket, message } = await bridge().tickets.getById(id)
  if (!ticket) throw new Error(message)
  return cart
    .flatMap((line) => partByNote(line, ticket.lines))
    .map((line) => ({ ...line, sent: line.quantity }))
}

/** The ticket's own record of its customer does when the customer cannot be read. */
async function customerOf({ customerId, customerName }: EditingTicket): Promise<PosCustomer | null> {
  if (customerId === null) return null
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
      const { lines: _, ...ticket } = invoice
      const [cart, customer] = await Promise.all([readCartOf(invoice), customerOf(ticket)])
      if (!(await mayReplaceCart())) return false
      const ordered = ticket.ticketType === "ORDER" ? { ordered: cart } : {}
      usePOSStore.getState().loadTicketForEdit({ ...ticket, ...ordered }, cart, customer)
      return true
    }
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
