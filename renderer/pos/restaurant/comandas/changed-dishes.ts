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
  /** What stood on it last. */
  shown: Comanda["lines"]
  /** What was taken off the order since it stood there. */
  removed: Comanda["lines"]
  createdAt: string
  grewAt: number
}

/**
 * Marks what came to an order, or was taken off it, while its card stood on the board: the cook may have read that
 * before. A board that opens anew is read anew, so nothing of it is stored.
 */
export function useChangedDishes(comandas: KitchenOrder[], visible: KitchenOrder[]) {
  const cards = useRef(new Map<number, Card>())
  const marked = useMemo(() => {
    const before = cards.current
    cards.current = new Map(before)
    // Once it was put away, an order's card begins anew.
    for (const { id } of comandas) cards.current.delete(id)
    // Nothing is left on these to be made, and the cook may be at it.
    const emptied = comandas.flatMap((order) => {
      const card = before.get(order.id)
      const isEmptied = card && card.shown.length + card.removed.length > 0
      if (!isEmptied || visible.some(({ id }) => id === order.id)) return []
      return [{ ...order, createdAt: card.createdAt, lines: [] }]
    })
    return [...visible, ...emptied]
      .sort((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt))
      .map((order): KitchenOrder => {
        const { lines } = comandas.find(({ id }) => id === order.id)!
        const { createdAt } = order
        const card = before.get(order.id) ?? {
          ...{ first: lines, added: [], shown: [], removed: [] },
          grewAt: Number.NEGATIVE_INFINITY,
        }
        const added = without(lines, card.first)
        const hasGrown = without(added, card.added).length > 0
        const grewAt = hasGrown ? performance.now() : card.grewAt
        const removed = without([...card.shown, ...card.removed], order.lines)
        const first = without(lines, added)
        cards.current.set(order.id, { first, added, shown: order.lines, removed, createdAt, grewAt })
        return { ...order, added, removed }
      })
  }, [comandas, visible])
  return {
    marked,
    /** What "Listo" can't mean yet. */
    unreadOf(id: number) {
      const card = cards.current.get(id)
      return card && performance.now() - card.grewAt < READING_MS ? card.added : []
    },
    /** The cook is done with what stands on the card. */
    putAway(id: number) {
      const card = cards.current.get(id)
      if (card) cards.current.set(id, { ...card, shown: [], removed: [] })
    },
  }
}
