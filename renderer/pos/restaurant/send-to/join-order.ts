import { formatPesos } from "../../../../common/formats/numbers.ts"
import type { OrderContext } from "../../../../common/sales/restaurant.ts"
import { bridge } from "../../../shell/bridge.ts"
import { formatTableLabel } from "../../../tickets/ticket-labels.ts"
import { usePOSStore } from "../../pos-store.ts"
import { loadTicket } from "../../saving/load-ticket.ts"
import { addRound } from "../rounds.ts"

/** More than a restaurant has open. */
const ALL_ORDERS = 10_000

/** The open order of a table. The floor says that there is one, and only the tickets say which. */
async function findOrder({ salonName, tableName }: OrderContext) {
  const reply = await bridge().tickets.get(ALL_ORDERS, "orders_only")
  if (!reply.success) throw new Error(reply.message)
  return reply.tickets.find(
    (row) =>
      row.ticketType === "ORDER" && row.tableName === tableName && (row.salonName ?? null) === salonName,
  )
}

/**
 * Offers to add the cart to the order of an occupied table. True: the cart is now that order with the new round, to be
 * saved as any edit. So a refusal, or a colleague who was quicker, loses nothing.
 */
export async function joinOrder(place: OrderContext, isByHand: boolean): Promise<boolean> {
  const { alert, show } = bridge().dialog
  const table = formatTableLabel(place)
  if (usePOSStore.getState().sentAs) {
    await alert("Este pedido ya se envió una vez y falta la respuesta. Guárdalo con F4.", "warning", table)
    return false
  }
  const order = await findOrder(place)
  if (!order) {
    const problem = "No encontramos su pedido abierto. Puede ser de otra persona o estar pendiente de enviar."
    await alert(problem, "warning", `${table} está ocupada`)
    return false
  }
  const { response } = await show({
    type: "question",
    title: `${table} está ocupada`,
    message: `¿Agregar lo del carrito a su pedido ${order.ticketNumber}, de ${formatPesos(order.total)}?`,
    buttons: ["Agregar al pedido", "Cancelar"],
    // Who meant a table that was free a moment ago presses Enter once more, to print: not on somebody else's bill.
    defaultId: isByHand ? 0 : 1,
    cancelId: 1,
  })
  if (response !== 0) return false
  // As it is when the order takes its place.
  let round = usePOSStore.getState()
  const isLoaded = await loadTicket(order.id, async () => {
    round = usePOSStore.getState()
    // While the order was read, F4 may have saved the cart, or a second press has joined it already.
    return round.cart.length > 0 && !round.isEditMode && !round.isProcessing && !round.sentAs
  })
  if (isLoaded) addRound(round)
  return isLoaded
}
