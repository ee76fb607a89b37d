import { compareTexts } from "../../../../common/catalogue/names.ts"

/** The column that a list is sorted by; only the first entry counts, an empty list keeps the given order. */
export type Sorting = { id: string; desc: boolean }[]

/** A click on a column's head: one direction, the other, then back to the given order. */
export function nextSorting(sorting: Sorting, id: string, descFirst = false): Sorting {
  const current = sorting[0]
  if (current?.id !== id) return [{ id, desc: descFirst }]
  return current.desc === descFirst ? [{ id, desc: !descFirst }] : []
}

export type SortValue = string | number | null | undefined

/** Texts in Spanish order, numbers by size, missing values last in both directions. */
function compareValues(a: SortValue, b: SortValue, desc: boolean) {
  if (a == null || b == null) return Number(a == null) - Number(b == null)
  return (desc ? -1 : 1) * (typeof a === "string" ? compareTexts(a, String(b)) : a - Number(b))
}

/**
 * The first `count` rows in the order of `sortBy`; equal ones keep the given order. People look at the first
 * pages, and those cost about one comparison for each row where the whole order costs fourteen.
 */
export function firstSorted<Row>(
  rows: readonly Row[],
  count: number,
  sortBy: (row: Row) => SortValue,
  desc: boolean,
): Row[] {
  type Entry = { row: Row; value: SortValue }
  const compare = (a: Entry, b: Entry) => compareValues(a.value, b.value, desc)
  let kept: Entry[] = []
  let last: Entry | undefined
  const trim = () => {
    kept = kept.sort(compare).slice(0, count)
    last = kept.at(-1)
  }
  for (const row of rows) {
    const entry = { row, value: sortBy(row) }
    if (last && compare(entry, last) >= 0) continue
    if (kept.push(entry) >= 4 * count) trim()
  }
  trim()
  return kept.map(({ row }) => row)
}
