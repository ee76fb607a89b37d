import { Receipt } from "lucide-react"
import { create } from "zustand"
import { sum } from "../../../common/amounts.ts"
import { formatPesos } from "../../../common/formats/numbers.ts"
import type { OrderItem } from "../../../common/sales/orders.ts"
import { Button } from "../../shell/kit/button.tsx"
import { swal, toast } from "../../shell/kit/layers/alerts.tsx"
import { dropLateTaps } from "../../shell/kit/layers/stray-clicks.ts"
import { type CartItem, withFigures } from "../cart/cart-item.ts"
import { usePOSStore, withTotal } from "../pos-store.ts"
import type { PostAction } from "../post-action/post-action-store.ts"
import { hasGoods } from "../saving/sale-in-hand.ts"
import { without } from "./comandas/put-aways.ts"
import { noteAsServed } from "./served.ts"

// One guest pays only hers and goes. Her dishes are taken off the table's order, and charged as an order of their own.

/** What the last edit took off an order. It stays on offer until it is saved, or something else is. */
const useTakenOff = create<{ dishes: CartItem[]; isWanted: boolean }>(() => ({ dishes: [], isWanted: false }))

/** A dish that only got another note is still there. */
export function takenOff(ordered: readonly CartItem[], left: readonly OrderItem[]): CartItem[] {
  const dishOf = ({ item_id, price, note }: OrderItem) => JSON.stringify([item_id, price, note || ""])
  const gone = without(ordered, left, dishOf)
  const came = without(left, ordered, dishOf)
  return without(gone, came, ({ item_id }) => String(item_id)).map((dish) => withFigures(dish))
}

/** Who pays before she has eaten still waits for it: the kitchen's board has struck it off her table. */
const askIfServed = async () =>
  (
    await swal.fire({
      icon: "question",
      title: "¿Ya le sirvieron?",
      text: "Lo que falta se prepara con su pedido aparte.",
      confirmText: "Sí, ya le sirvieron",
      cancelText: "No, falta",
      startsOnConfirm: true,
    })
  ).isConfirmed

/** The dishes as a new order. Those that were served count as sent: the kitchen makes only what is added to them. */
async function chargeApart() {
  const { dishes } = useTakenOff.getState()
  useTakenOff.setState({ isWanted: true })
  const till = usePOSStore.getState()
  if (hasGoods(till) || till.isEditMode) {
    const title = "Primero registra lo que hay en el carrito. Lo quitado queda aquí para cobrarlo."
    return toast.fire({ icon: "info", title })
  }
  const wasServed = await askIfServed()
  // If its edit was refused meanwhile, the dishes are still on the table's order.
  if (useTakenOff.getState().dishes !== dishes || hasGoods(usePOSStore.getState())) return
  const cart = dishes.map(({ sent: _, ...dish }) => ({
    ...dish,
    ...(wasServed && { note: noteAsServed(dish.note), sent: dish.quantity }),
  }))
  usePOSStore.setState(withTotal(cart))
}

const labelOf = (dishes: readonly CartItem[]) =>
  `Cobrar aparte lo quitado · ${formatPesos(sum(dishes.map(({ total }) => total)).toNumber())}`

/** Offers what an edit took off an order, if that was anything. */
export function offerApart(dishes: CartItem[]): PostAction[] {
  useTakenOff.setState({ dishes, isWanted: false })
  if (dishes.length === 0) return []
  return [{ id: "apart", label: labelOf(dishes), icon: "receipt", action: chargeApart }]
}

/** The edit was refused: what it took off is still on its order, and whoever paid it apart would pay it twice. */
export function withdrawOffer() {
  const { dishes } = useTakenOff.getState()
  offerApart([])
  const { cart, isEditMode, clearSaved } = usePOSStore.getState()
  const apart = dishes.filter((dish) => cart.some(({ id }) => id === dish.id))
  if (isEditMode || apart.length === 0) return
  clearSaved({ cart: apart, customer: null, agentOrder: null, editingTicket: null })
}

/** After a new order was saved: that of the guest who goes, or the one that was in her way. */
export function endOffer(cart: readonly CartItem[]) {
  const { dishes, isWanted } = useTakenOff.getState()
  const isHers = cart.some(({ id }) => dishes.some((dish) => dish.id === id))
  if (isHers || !isWanted) useTakenOff.setState({ dishes: [], isWanted: false })
}

export const useIsApartOffered = () => useTakenOff(({ dishes }) => dishes.length > 0)

/** In the empty cart, for whoever was slower than the confirmation. */
export function ChargeApart() {
  const dishes = useTakenOff((offer) => offer.dishes)
  return (
    <Button
      variant="outline"
      onClick={({ currentTarget }) => {
        dropLateTaps(currentTarget)
        chargeApart()
      }}
    >
      <Receipt aria-hidden />
      {labelOf(dishes)}
    </Button>
  )
}
