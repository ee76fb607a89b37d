/** The column that a list is sorted by; only the first entry counts, an empty list keeps the given order. */
export type Sorting = { id: string; desc: boolean }[]

/** A click on a column's head: one direction, the other, then back to the given order. */
export function nextSorting(sorting: Sorting, id: string, descFirst = false): Sorting {
  const current = sorting[0]
  if (current?.id !== id) return [{ id, desc: descFirst }]
  return current.desc === descFirst ? [{ id, desc: !descFirst }] : []
}
