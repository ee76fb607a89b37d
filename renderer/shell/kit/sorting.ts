/** The column that a list is sorted by; only the first entry counts, an empty list keeps the given order. */
export type Sorting = { id: string; desc: boolean }[]

/** A click on a column's head: ascending, descending, then back to the given order. */
export function nextSorting(sorting: Sorting, id: string): Sorting {
  const current = sorting[0]
  if (current?.id !== id) return [{ id, desc: false }]
  return current.desc ? [] : [{ id, desc: true }]
}
