/*
 * Checks how the cart joins lines, keeps exact sums and lets go of a stored sale. The tests drive
 * the one shared store without any component, so it is emptied before each of them. `till()` has
 * to be called again after an action, since each change makes a new state object.
 */
import { beforeEach, expect, test } from "vitest"
import { catalogueRow } from "../../tests/support/fixtures/till-rows.ts"
import { newCartLine } from "./cart/cart-item.ts"
import { mapPosProductToProduct } from "./catalogue/pos-product.ts"
import { usePOSStore } from "./pos-store.ts"

const till = usePOSStore.getState
const rice = mapPosProductToProduct(catalogueRow(1, "Arroz", [1000]))
const salt = mapPosProductToProduct(catalogueRow(2, "Sal", [0.1]))
const customer = (id: number) => ({ id, name: "Marta", address: "", advance_balance: 0 })
const line = (quantity: number, price: number, product = rice) =>
  newCartLine(product, { quantity, price, price_mode: "manual", price_position: null })
const lines = () => till().cart.map(({ quantity, price, total }) => `${quantity} × ${price} = ${total}`)
const agentOrder = { id: 1, reference: "A-1", customer_label: "Lucía", phone: null }
const TICKET = { id: 8, ticketType: "SALE", ticketNumber: "PED-8", saleNumber: "VEN-8" } as const

beforeEach(() => till().clearCart())

test("a product joins its line of the same price, else its last line, which takes the new price", () => {
  // `addToCart` would join the two lines of rice, so they come in as an agent order, which takes
  // lines as they are.
  till().loadAgentOrder(agentOrder, [line(1, 1000), { ...line(2, 900), note: "Sin bolsa", cost: 500 }])
  till().addToCartDirect(rice)
  expect(lines()).toEqual(["2 × 1000 = 2000", "2 × 900 = 1800"])
  // No line costs 1500, so the last one takes that price: 2 + 1 = 3 units, and with a cost of 500
  // a profit of 3 × 1000 = 3000.
  till().addToCart(line(1, 1500))
  expect(lines()).toEqual(["2 × 1000 = 2000", "3 × 1500 = 4500"])
  expect(till().cart[1]).toMatchObject({ note: "Sin bolsa", cost: 500, profit: 3000 })
  expect(till().total).toBe(6500)
})

test("what was sold for a named amount costs that, also beside more of it", () => {
  // 0.3333 × 3000 is 999.9, but the line was sold for 1000, and that is what the next unit is
  // added to.
  till().addToCart({ ...line(0.3333, 3000), total: 1000 })
  till().addToCart(line(1, 3000))
  expect(lines()).toEqual(["1.3333 × 3000 = 4000"])
  till().updateCartItem(till().cart[0]!.id, { quantity: 0.6667, total: 2000 })
  // The given total wins over 0.6667 × 3000 = 2000.1, and the profit follows from it: 2000 −
  // 0.6667 × 600 = 1599.98.
  expect(till().cart[0]).toMatchObject({ total: 2000, profit: 1599.98 })
})

test("sums are exact, and a quantity of nothing removes the line", () => {
  till().addToCart(line(0.1, 2))
  till().addToCartDirect(salt)
  expect(till().total).toBe(0.3)
  till().addToCart(line(0.2, 2))
  expect(till().cart[0]!.quantity).toBe(0.3)
  till().updateQuantity(till().cart[0]!.id, 0)
  // A product without prices is not added.
  till().addToCartDirect({ ...rice, prices: [] })
  expect(lines()).toEqual(["1 × 0.1 = 0.1"])
})

test("changing one line leaves the others the very same objects", () => {
  till().addToCartDirect(rice)
  till().addToCartDirect(salt)
  const [first, second] = till().cart
  till().updateQuantity(first!.id, 2.5)
  expect(till().cart[0]).toMatchObject({ total: 2500, profit: 1000, margin: 40 })
  expect(till().cart[1]).toBe(second)
})

test("a stored sale takes along its lines, customer and agent order, and nothing of the next one", () => {
  const oil = mapPosProductToProduct(catalogueRow(3, "Aceite", [500]))
  till().loadAgentOrder(agentOrder, [{ ...line(2, 1000), note: "Sin bolsa" }, line(1, 500, oil)])
  till().setCustomer(customer(1))
  // Later actions make new objects, so this snapshot keeps the cart as it was sent.
  const saved = till()
  // Scanned while the save waits: rice goes from 2 to 3, oil from 1 to 2, and salt is new.
  for (const product of [rice, oil, salt]) till().addToCartDirect(product)
  till().updateItemNote(till().cart[1]!.id, "De girasol")
  till().setCustomer(customer(2))
  till().clearSaved(saved)
  // The saved quantities are taken off: 3 − 2 rice and 2 − 1 oil remain. The note on the rice was
  // saved and goes; the one on the oil was written later and stays.
  expect(lines()).toEqual(["1 × 1000 = 1000", "1 × 500 = 500", "1 × 0.1 = 0.1"])
  expect(till().cart.map(({ note }) => note ?? null)).toEqual([null, "De girasol", null])
  expect(till()).toMatchObject({ total: 1500.1, customer: { id: 2 }, agentOrder: null })

  till().clearSaved(till())
  expect(till()).toMatchObject({ cart: [], total: 0, customer: null })

  // The cart now holds ticket 8, while `saved` had no ticket, so nothing is cleared although the
  // customer is the same.
  till().loadTicketForEdit({ ...TICKET, customerName: "Marta", customerId: 1 }, [line(1, 500)], customer(1))
  till().clearSaved(saved)
  expect(till()).toMatchObject({ isEditMode: true, customer: { id: 1 }, total: 500 })
})
