/*
 * Tests how dishes taken off a table's order become an order of their own: what counts as taken
 * off, what the kitchen still has to make, and when the offer ends. The tests run on the real till
 * store and answer the question whether she was served through a spy. offerApart stores the dishes
 * and hands back the button's action; running that fills the cart, and endOffer or withdrawOffer
 * settles the offer afterwards.
 */
import { beforeEach, expect, test, vi } from "vitest"
import { swal } from "../../shell/kit/layers/alerts.tsx"
import { type CartItem, newCartLine } from "../cart/cart-item.ts"
import { type EditingTicket, usePOSStore } from "../pos-store.ts"
import { endOffer, offerApart, takenOff, withdrawOffer } from "./charge-apart.tsx"
import { partRounds } from "./rounds.ts"
import { toCook } from "./served.ts"

/**
 * Price and cost are per unit, so two of the default dish come to a total of 2000.
 */
const line = (id: number, quantity: number, note: string | null = null, price = 1000) => ({
  ...newCartLine(
    { id, name: `Plato ${id}`, cost: 600 },
    { quantity, price, price_mode: "fixed", price_position: 0 },
  ),
  note,
})
const short = (
  lines: readonly { item_id: number; quantity: number; note?: string | null; total: number }[],
) => lines.map(({ item_id, quantity, note, total }) => [item_id, quantity, note ?? null, total])

/**
 * Read afresh at each call: a state kept from before an action would still show the old cart.
 */
const till = usePOSStore.getState
const asksIfServed = vi.spyOn(swal, "fire")
// "Yes, already served" is the answer unless a test sets another.
beforeEach(() => {
  till().clearCart()
  asksIfServed.mockResolvedValue({ isConfirmed: true })
})

test("only what left the order is taken off, with its own note and price", () => {
  const ordered = [line(1, 2, "sin sal"), line(1, 1), line(2, 3), line(3, 1, null, 500), line(3, 1)]
  const left = [line(1, 1, "sin sal"), line(1, 1), line(2, 1), line(3, 1, null, 500), line(4, 1)]
  expect(short(takenOff(ordered, left))).toEqual([
    [1, 1, "sin sal", 1000],
    [2, 2, null, 2000],
    [3, 1, null, 1000],
  ])
  // Another note or price is no guest who goes.
  expect(takenOff([line(1, 2)], [line(1, 1, "repetir"), line(1, 1, null, 900)])).toEqual([])
})

test("her dishes are not cooked again, and what she orders on top is", async () => {
  const [offer] = offerApart([line(1, 1, "sin sal"), line(2, 2)])
  await offer!.action()
  // A second tap adds nothing.
  await offer!.action()
  expect(short(till().cart)).toEqual([
    [1, 1, "sin sal · Ya servido", 1000],
    [2, 2, "Ya servido", 2000],
  ])
  const order = (lines: CartItem[]) => ({
    ...{ id: 1, ticketNumber: "PED-1", salonName: null, tableName: null, customerName: "", createdAt: "" },
    lines,
  })
  expect(toCook(order(partRounds(till().cart)))).toBeUndefined()
  // Two of dish 2 count as sent, so raising it to 3 leaves one to cook, without the served note.
  till().updateQuantity(till().cart[1]!.id, 3)
  expect(short(toCook(order(partRounds(till().cart)))!.lines)).toEqual([[2, 1, null, 1000]])
})

test("what a refused edit leaves on the table is not charged apart as well", async () => {
  const [offer] = offerApart([line(1, 1, "sin sal"), line(2, 2)])
  await offer!.action()
  till().updateQuantity(till().cart[1]!.id, 3)
  till().addToCart(line(3, 1), "restaurant")
  withdrawOffer()
  expect(short(till().cart)).toEqual([
    [2, 1, null, 1000],
    [3, 1, null, 1000],
  ])
  // An order that is open for another edit keeps what it holds.
  till().loadTicketForEdit({ id: 1 } as EditingTicket, [{ ...line(1, 1), sent: 1 }], null)
  withdrawOffer()
  expect(till().cart).toHaveLength(1)
})

test("the offer outlives a sale that was in its way", async () => {
  const [offer] = offerApart([line(1, 1)])
  const inTheWay = line(2, 1)
  till().addToCart(inTheWay)
  // The cart isn't empty, so the action only marks the offer as wanted; that mark lets it outlive
  // endOffer for another cart.
  await offer!.action()
  expect(till().cart).toEqual([inTheWay])
  till().clearCart()
  endOffer([inTheWay])
  await offer!.action()
  expect(short(till().cart)).toEqual([[1, 1, "Ya servido", 1000]])
})

test("whose dish isn't there yet has it cooked with her own order, and pays once", async () => {
  asksIfServed.mockResolvedValue({ isConfirmed: false })
  const [offer] = offerApart([line(1, 1, "sin sal")])
  await offer!.action()
  const { cart } = till()
  expect([short(cart), cart[0]!.sent]).toEqual([[[1, 1, "sin sal", 1000]], undefined])
  endOffer(cart)
  till().clearCart()
  // endOffer knew her lines by their ids and emptied the offer, so this fills the cart with
  // nothing.
  await offer!.action()
  expect(till().cart).toEqual([])
})
