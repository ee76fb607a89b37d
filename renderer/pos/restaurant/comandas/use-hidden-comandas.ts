import { useEffect, useMemo, useState } from "react"
import { sum } from "../../../../common/amounts.ts"
import type { Comanda } from "../../../../common/sales/restaurant.ts"
import { useProfile } from "../../../shell/profile/profile.ts"
import { readStored, writeStored } from "../../../shell/window-storage.ts"

type Lines = Comanda["lines"]

/** An order as it was when the kitchen put it away. */
interface PutAway {
  lines: Lines
  /** When the board first had more of it, ISO text in UTC. */
  addedAt?: string
}

type PutAways = Record<number, PutAway>

/** Older orders have long been paid, and a window's storage is small. */
const KEPT_ORDERS = 1000

function load(key: string): PutAways {
  try {
    const stored: unknown = JSON.parse(readStored(key) ?? "{}")
    // Lists of ids, as they were once kept, don't say which dishes were done.
    return stored && typeof stored === "object" && !Array.isArray(stored) ? (stored as PutAways) : {}
  } catch {
    return {}
  }
}

/** Takes the other lines off these. The same dish with another note is another dish. */
function without(lines: Lines, others: Lines): Lines {
  const dishOf = ({ name, note }: Lines[number]) => JSON.stringify([name, note || ""])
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

/** Parts the dishes that wait from those that were put away. A round that was added later shows as a new order. */
function sortOut(comandas: Comanda[], putAways: PutAways) {
  const visible: Comanda[] = []
  const hidden: Comanda[] = []
  for (const comanda of comandas) {
    const putAway = putAways[comanda.id]
    const added = putAway ? without(comanda.lines, putAway.lines) : comanda.lines
    if (putAway) hidden.push({ ...comanda, lines: without(comanda.lines, added) })
    if (putAway && added.length === 0) continue
    visible.push({ ...comanda, createdAt: putAway?.addedAt ?? comanda.createdAt, lines: added })
  }
  visible.sort((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt))
  return { visible, hidden }
}

/** The orders that were put away on this machine, by whomever and on any day. Each business has its own. */
export function useHiddenComandas(comandas: Comanda[]) {
  const companyId = useProfile(({ companyProfile }) => companyProfile?.primary?.id)
  const key = `comandas-hidden::${companyId}`
  const stored = useMemo(() => load(key), [key])
  const [changed, setChanged] = useState({ key: "", putAways: stored })
  const putAways = changed.key === key ? changed.putAways : stored
  const { visible, hidden } = useMemo(() => sortOut(comandas, putAways), [comandas, putAways])

  const keep = (next: PutAways) => {
    // The entries are in the order of their ids, so the latest stay.
    const kept = Object.fromEntries(Object.entries(next).slice(-KEPT_ORDERS))
    setChanged({ key, putAways: kept })
    if (companyId) writeStored(key, JSON.stringify(kept))
  }

  // An order doesn't say when a round was added, so the board notes when it first showed one. A dish that was taken off
  // and ordered again counts as added.
  useEffect(() => {
    const changes = hidden.flatMap(({ id, lines }) => {
      const { lines: before, addedAt } = putAways[id]!
      const hasGrown = visible.some((comanda) => comanda.id === id)
      if (hasGrown === Boolean(addedAt) && without(before, lines).length === 0) return []
      return [[id, hasGrown ? { lines, addedAt: addedAt ?? new Date().toISOString() } : { lines }]]
    })
    if (changes.length > 0) keep({ ...putAways, ...Object.fromEntries(changes) })
  })

  return {
    visible,
    hidden,
    hide: (id: number) => {
      const comanda = comandas.find((each) => each.id === id)
      if (comanda) keep({ ...putAways, [id]: { lines: comanda.lines } })
    },
    restore: (id: number) => {
      const { [id]: _, ...others } = putAways
      keep(others)
    },
    restoreAll: () => keep({}),
  }
}
