import { useState } from "react"

/** A stored record being edited: what was changed stays as it is typed, the rest follows the record. */
export function useEdits<Values extends object>(stored: Values) {
  const [edits, setEdits] = useState<Partial<Values>>({})
  return {
    form: { ...stored, ...edits },
    edit: (change: Partial<Values>) => setEdits((edits) => ({ ...edits, ...change })),
    discard: () => setEdits({}),
  }
}
