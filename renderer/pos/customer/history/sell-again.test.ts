/*
 * Checks which catalogue product a past line leads to, and what the till's store holds after
 * selling it again.
 */
import { expect, test } from "vitest"
import { catalogueRow } from "../../../../tests/support/fixtures/till-rows.ts"
import { newCartLine } from "../../cart/cart-item.ts"
import { catalogueOf } from "../../catalogue/catalogue.ts"
import { usePOSStore } from "../../pos-store.ts"
import { configureFromHistory, findHistoryProduct } from "./sell-again.ts"

/**
 * Products 2 and 3 have the same name once case and spaces are levelled, 3 and 4 have no price,
 * and 5 has a blank name.
 */
const { products } = catalogueOf([
  catalogueRow(1, "Café molido", [21_500]),
  catalogueRow(2, "Panela", [3200]),
  catalogueRow(3, "PANELA ", []),
  catalogueRow(4, "Bolsa", []),
  catalogueRow(5, " ", [100]),
])

test.each([
  ["its name, however written", { productName: " cafe MOLIDO" }, 1],
  ["its identifier, whatever its name", { productId: 2, productName: "Café molido" }, 2],
  ["nothing for an identifier that is gone", { productId: 9, productName: "Café molido" }, undefined],
  ["nothing for a name that two share", { productName: "Panela" }, undefined],
  ["nothing without a price", { productName: "Bolsa" }, undefined],
  ["nothing without a name", { productName: "" }, undefined],
])("a past line finds %s", (_, line, id) => {
  // An identifier decides alone: 9 finds nothing although the name beside it is in the catalogue.
  expect(findHistoryProduct(products, line)?.id).toBe(id)
})

test("selling again edits the product's last line in the cart, and a gift opens nothing", () => {
  const coffee = products[0]!
  // Two lines of the same product, 2 at 2000 and 5 at 5000, so the quantity shows which of them
  // was picked.
  const cart = [2, 5].map((quantity) =>
    newCartLine(coffee, { quantity, price: quantity * 1000, price_mode: "manual", price_position: null }),
  )
  usePOSStore.setState({ cart })

  // The array is filled from left to right, so the store is read after the call and proves that a
  // price of 0 left it untouched.
  expect([configureFromHistory(coffee, 0), usePOSStore.getState().productToConfig]).toEqual([false, null])
  expect(configureFromHistory(coffee, 19_000)).toBe(true)
  // The past price of 19,000 is prefilled, not the 5000 of the cart line being edited.
  expect(usePOSStore.getState()).toMatchObject({
    configPrefill: { price: 19_000 },
    cartItemToEdit: { cartItemId: cart[1]!.id, quantity: 5 },
  })
})
