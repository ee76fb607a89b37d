import { useMemo, useState } from "react"

const NONE: number[] = []

/** The ticked rows of a list, in its order. Those that a filter or a change takes off the list are ticked no more. */
export function useRowSelection<Row extends { id: number }>(rows: readonly Row[]) {
  const [selection, setSelection] = useState({ rows, ids: NONE })
  if (selection.rows !== rows) {
    const listed = selection.ids.length > 0 && new Set(rows.map(({ id }) => id))
    setSelection({ rows, ids: listed ? selection.ids.filter((id) => listed.has(id)) : NONE })
  }
  const { ids } = selection
  const selected = useMemo(() => {
    const ticked = new Set(ids)
    return ticked.size > 0 ? rows.filter(({ id }) => ticked.has(id)) : []
  }, [rows, ids])
  return { ids, selected, select: (chosen: number[]) => setSelection({ rows, ids: chosen }) }
}
