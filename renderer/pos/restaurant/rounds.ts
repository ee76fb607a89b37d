import type { BusinessMode } from "../../../common/access/profile.ts"
import { sum } from "../../../common/amounts.ts"
import { type CartItem, generateCartItemId, withFigures } from "../cart/cart-item.ts"
import { type Sale, usePOSStore, withTotal } from "../pos-store.ts"

// An order that went to the kitchen grows by rounds. What the kitchen has keeps its notes, and a new round has its own.

/** Whether the cart is an order that the kitchen has: what is touched now comes on top. */
export const isNextRound = (till: Pick<Sale, "editingTicket">, mode: BusinessMode) =>
  mode === "restaurant" && till.editingTicket?.ticketType === "ORDER"

/** How many were added to a line since it went to the kitchen. */
const addedTo = ({ quantity, sent = quantity }: CartItem) => Math.max(0, sum([quantity, -sent]).toNumber())

/** For how many of its dishes a line's note was written, where that isn't all of them. */
export const notedOf = (line: CartItem) => (line.note && addedTo(line) > 0 ? line.sent : undefined)

/** The cart as it is sent: what was added to dishes with a note goes to the kitchen without it. */
export function partRounds(cart: readonly CartItem[]): CartItem[] {
  const parted = cart.map((line) => withQuantity(line, notedOf(line) ?? line.quantity))
  for (const line of cart.filter((each) => notedOf(each) !== undefined))
    addLine(parted, { ...withQuantity(line, addedTo(line)), id: generateCartItemId(), note: null })
  return parted
}

const withQuantity = (line: CartItem, quantity: number) =>
  quantity === line.quantity ? line : withFigures({ ...line, quantity })

/** Dishes without a note count together. */
function addLine(cart: CartItem[], added: CartItem) {
  const same = cart.findIndex(
    ({ item_id, price, note }) => item_id === added.item_id && price === added.price && !note && !added.note,
  )
  if (same < 0) cart.push(added)
  else cart[same] = withQuantity(cart[same]!, sum([cart[same]!.quantity, added.quantity]).toNumber())
}

/** Puts another cart on top of the order that is being edited, which keeps its customer. */
export function addRound({ cart: round, customer }: Pick<Sale, "cart" | "customer">) {
  const till = usePOSStore.getState()
  const cart = [...till.cart]
  for (const line of round) addLine(cart, line)
  usePOSStore.setState({ ...withTotal(cart), customer: till.customer ?? customer })
}

/** The line that a new note is for: of dishes that the kitchen has, only what was added since. */
export function lineToNote(line: CartItem): string {
  const added = addedTo(line)
  if (added === 0 || added === line.quantity) return line.id
  const { sent: _, ...round } = { ...withQuantity(line, added), id: generateCartItemId(), note: null }
  const before = withQuantity(line, line.sent!)
  const { cart } = usePOSStore.getState()
  usePOSStore.setState({ cart: cart.flatMap((each) => (each.id === line.id ? [before, round] : [each])) })
  return round.id
}
