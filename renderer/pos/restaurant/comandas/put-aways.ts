import { sum } from "../../../../common/amounts.ts"
import type { Comanda } from "../../../../common/sales/restaurant.ts"
import { readStored, writeStored } from "../../../shell/window-storage.ts"

type Line = Comanda["lines"][number]

/** An order as it was when the kitchen put it away. */
interface PutAway {
  lines: Line[]
  /** When the board first had more of it, ISO text in UTC. */
  addedAt?: string
}

export type PutAways = Record<number, PutAway>

/** Older orders have long been paid, and a window's storage is small. */
const KEPT_ORDERS = 1000

/** Each business has its own. */
const keyOf = (companyId: number) => `comandas-hidden::${companyId}`

/** What the board keeps in its machine's storage; nothing if that can't be read. */
export function loadKept(key: string): unknown {
  try {
    return JSON.parse(readStored(key) ?? "null")
  } catch {
    return null
  }
}

export function loadPutAways(companyId: number | undefined): PutAways {
  const stored = companyId && loadKept(keyOf(companyId))
  // Lists of ids, as they were once kept, don't say which dishes were done.
  return stored && typeof stored === "object" && !Array.isArray(stored) ? (stored as PutAways) : {}
}

/** Gives what is stored: only the latest stay. */
export function storePutAways(companyId: number | undefined, putAways: PutAways): PutAways {
  // The entries are in the order of their ids.
  const kept = Object.fromEntries(Object.entries(putAways).slice(-KEPT_ORDERS))
  if (companyId) writeStored(keyOf(companyId), JSON.stringify(kept))
  return kept
}

/** The same dish with another note is another dish. */
const nameAndNote = ({ name, note }: Line) => JSON.stringify([name, note || ""])

/** Takes the other lines off these. */
export function without<Dish extends Other, Other extends Line>(
  lines: readonly Dish[],
  others: readonly Other[],
  dishOf: (line: Other) => string = nameAndNote,
): Dish[] {
  const left = new Map<string, number>()
  const add = (dish: string, quantity: number) =>
    left.set(dish, sum([left.get(dish) ?? 0, quantity]).toNumber())
  for (const other of others) add(dishOf(other), other.quantity)
  return lines.flatMap((line) => {
    const dish = dishOf(line)
    const taken = Math.min(left.get(dish) ?? 0, line.quantity)
    add(dish, -taken)
    const quantity = sum([line.quantity, -taken]).toNumber()
    return quantity > 0 ? [{ ...line, quantity }] : []
  })
}

/** Whether the kitchen is done with all of an order. */
export const isPutAway = ({ id, lines }: Comanda, putAways: PutAways) =>
  id in putAways && without(lines, putAways[id]!.lines).length === 0
