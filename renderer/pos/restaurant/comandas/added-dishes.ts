import { useMemo, useRef } from "react"
import type { Comanda } from "../../../../common/sales/restaurant.ts"
import type { KitchenOrder } from "./paid-comandas.ts"
import { without } from "./put-aways.ts"

/** A dish that has stood on the board for less was not read yet. */
const READING_MS = 1500

interface Card {
  /** What the order's card began with. */
  first: Comanda["lines"]
  /** What was ordered since. */
  added: Comanda["lines"]
  grewAt: number
}

/**
 * Marks what came to an order while its card stood on the board: the cook may have read that before. A board that opens
 * anew is read anew, so nothing of it is stored.
 */
export function useAddedDishes(comandas: KitchenOrder[], visible: KitchenOrder[]) {
  const cards = useRef(new Map<number, Card>())
  const marked = useMemo(() => {
    const before = cards.current
    cards.current = new Map(before)
    // Once it was put away, an order's card begins anew.
    for (const { id } of comandas) cards.current.delete(id)
    return visible.map((order): KitchenOrder => {
      const { lines } = comandas.find(({ id }) => id === order.id)!
      const card = before.get(order.id) ?? { first: lines, added: [], grewAt: Number.NEGATIVE_INFINITY }
      const added = without(lines, card.first)
      const hasGrown = without(added, card.added).length > 0
      const grewAt = hasGrown ? performance.now() : card.grewAt
      cards.current.set(order.id, { first: without(lines, added), added, grewAt })
      return { ...order, added }
    })
  }, [comandas, visible])
  return {
    marked,
    /** What "Listo" can't mean yet. */
    unreadOf(id: number) {
      const card = cards.current.get(id)
      return card && performance.now() - card.grewAt < READING_MS ? card.added : []
    },
  }
}
