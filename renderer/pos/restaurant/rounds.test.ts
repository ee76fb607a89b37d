/*
 * Checks how a cart with notes is parted into rounds, on the real till store. Each test starts
 * from two noted dishes of item 1 and one plain dish of item 2, changes them through the store and
 * reads the parted lines back.
 */
import { beforeEach, expect, test } from "vitest"
import { newCartLine } from "../cart/cart-item.ts"
import { usePOSStore } from "../pos-store.ts"
import { lineToNote, partRounds } from "./rounds.ts"

/**
 * With sent equal to quantity, the kitchen has the whole line, and whatever a test adds is a new
 * round.
 */
const line = (id: number, quantity: number, note: string | null) => ({
  ...newCartLine(
    { id, name: `Plato ${id}`, cost: 600 },
    { quantity, price: 1000, price_mode: "fixed", price_position: 0 },
  ),
  ...{ id: `${id} ${note}`, note, sent: quantity },
})
const [noted, plain, soup] = [line(1, 2, "uno sin cebolla"), line(1, 1, null), line(2, 1, null)]

const till = usePOSStore.getState
const rounds = () => partRounds(till().cart).map(({ item_id, quantity, note }) => [item_id, quantity, note])
beforeEach(() => usePOSStore.setState({ cart: [noted, soup] }))

test("a note stays with the dishes that it was written for, and the others count together", () => {
  expect(rounds()).toEqual([
    [1, 2, "uno sin cebolla"],
    [2, 1, null],
  ])
  till().updateQuantity(noted.id, 3)
  expect(rounds()).toEqual([
    [1, 2, "uno sin cebolla"],
    [2, 1, null],
    [1, 1, null],
  ])
  // The third dish of the noted line has no note, so it joins this one and they count 2.
  usePOSStore.setState({ cart: [...till().cart, plain] })
  expect(rounds().at(-1)).toEqual([1, 2, null])
  till().updateQuantity(noted.id, 1)
  expect(rounds()[0]).toEqual([1, 1, "uno sin cebolla"])
})

test("a new note is for the dishes that were added since", () => {
  expect(lineToNote(soup)).toBe(soup.id)
  till().updateQuantity(soup.id, 3)
  const added = lineToNote(till().cart[1]!)
  till().updateItemNote(added, "sin sal")
  expect(rounds()).toEqual([
    [1, 2, "uno sin cebolla"],
    [2, 1, null],
    [2, 2, "sin sal"],
  ])
})
