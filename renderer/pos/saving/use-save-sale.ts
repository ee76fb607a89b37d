/*
 * Takes the cart from the till to the server, or empties it at the cashier's wish. Saving checks
 * the cart, takes one snapshot of the store and hands it to the order or edit path, with a
 * processing flag held meanwhile so that a second press does nothing.
 */
import { bridge } from "../../shell/bridge.ts"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import { isSaleInHand, mayGiveUpSale } from "./sale-in-hand.ts"
import { saleSchema } from "./sale-schema.ts"
import { useSaveEdit } from "./save-edit.ts"
import { type SaveOptions, useSaveOrder } from "./save-order.ts"

/** The two ways in which a sale leaves the till: saved, or given up. */
export function useSaveSale() {
  const { finishProduct } = usePOSContext()
  const saveOrder = useSaveOrder()
  const saveEdit = useSaveEdit()

  async function handleSaveSale(options?: SaveOptions) {
    if (usePOSStore.getState().isProcessing) return
    // Must come before the snapshot below, so that the snapshot has whatever finishing the open
    // product changes.
    if (!finishProduct()) return
    // As it is now: what is scanned while the save waits belongs to the next sale.
    const till = usePOSStore.getState()
    const { cart, customer, editingTicket, setIsProcessing } = till
    const { alert } = bridge().dialog
    if (cart.length === 0) {
      return alert("El carrito está vacío. Agrega productos antes de guardar.", "warning", "Carrito Vacío")
    }
    const { data: sale, error } = saleSchema.safeParse(cart)
    if (!sale)
      return alert(error.issues.map(({ message }) => message).join("\n"), "error", "Error de Validación")

    const body = { ...sale, customer_id: customer?.id ?? null, customer_name: customer?.name ?? null }
    // Set after the checks, whose early returns would otherwise leave the till locked.
    setIsProcessing(true)
    try {
      // A new order usually ends here with no ticket. If an earlier send turns out to be stored
      // and the cart has changed since, its ticket comes back and the same body goes on as an
      // edit.
      const ticket = editingTicket ?? (await saveOrder(body, till, options))
      if (ticket) await saveEdit(ticket, body, till)
    } catch (failure) {
      console.error("Error de red al guardar:", failure)
      await alert(
        "No se pudo guardar el pedido por un problema de conexión. Intenta de nuevo.",
        "error",
        "Error al Guardar",
      )
    } finally {
      setIsProcessing(false)
    }
  }

  async function handleClearCart() {
    if (isSaleInHand() && (await mayGiveUpSale())) usePOSStore.getState().clearCart()
  }

  return { handleSaveSale, handleClearCart }
}
