import { useState } from "react"

type RowId = number | string

/**
 * The row that the keys of a list work on. It is known by its id, since other machines change the list meanwhile: it
 * stays marked wherever the next list has it, and once it is gone nothing is marked.
 *
 * Each `subject`, such as a search text, begins at the row `first`; −1 is none. That row was marked by nobody yet:
 * while `isInUse` is off, it is whichever stands there.
 */
export function useMarkedRow<Row>(
  rows: readonly Row[],
  subject: string,
  idOf: (row: Row) => RowId,
  { first = -1, isInUse = true } = {},
) {
  const [mark, setMark] = useState<{ subject: string; id?: RowId; isChosen?: boolean }>({ subject })
  const at = (index: number, of = rows) => {
    const row = of[index]
    return row && idOf(row)
  }
  const isKept = mark.subject === subject && (mark.isChosen || isInUse)
  const id = (isKept ? mark.id : undefined) ?? at(first)
  // What stands first before the list is in use is no mark yet.
  const held = isKept || isInUse ? id : undefined
  if (mark.subject !== subject || mark.id !== held) setMark({ subject, id: held })

  const index = id === undefined ? -1 : rows.findIndex((row) => idOf(row) === id)
  /** For a key that is ahead of the list on screen, `of` is the list that it means. */
  const markRow = (index: number, of = rows) => setMark({ subject, id: at(index, of), isChosen: true })
  return [index, markRow] as const
}
