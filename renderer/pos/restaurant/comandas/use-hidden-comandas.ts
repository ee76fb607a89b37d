import { useEffect, useMemo, useState } from "react"
import { useProfile } from "../../../shell/profile/profile.ts"
import { useChangedDishes } from "./changed-dishes.ts"
import type { KitchenOrder } from "./paid-comandas.ts"
import { loadPutAways, type PutAways, storePutAways, without } from "./put-aways.ts"

/** Parts the dishes that wait from those that were put away. A round that was added later shows as a new order. */
function sortOut(comandas: KitchenOrder[], putAways: PutAways) {
  const visible: KitchenOrder[] = []
  const hidden: KitchenOrder[] = []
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
export function useHiddenComandas(comandas: KitchenOrder[]) {
  const companyId = useProfile(({ companyProfile }) => companyProfile?.primary?.id)
  const stored = useMemo(() => loadPutAways(companyId), [companyId])
  const [changed, setChanged] = useState({ companyId, putAways: stored })
  const putAways = changed.companyId === companyId ? changed.putAways : stored
  const { visible, hidden } = useMemo(() => sortOut(comandas, putAways), [comandas, putAways])
  const { marked, unreadOf, putAway } = useChangedDishes(comandas, visible)

  const keep = (next: PutAways) => setChanged({ companyId, putAways: storePutAways(companyId, next) })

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
    visible: marked,
    hidden,
    hide: (id: number) => {
      const comanda = comandas.find((each) => each.id === id)
      if (!comanda) return
      const unread = unreadOf(id)
      putAway(id)
      keep({ ...putAways, [id]: { lines: without(comanda.lines, unread) } })
    },
    restore: (id: number) => {
      const { [id]: _, ...others } = putAways
      keep(others)
    },
    restoreAll: () => keep({}),
  }
}
