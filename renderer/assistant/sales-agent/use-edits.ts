import { useState } from "react"

/** A stored record being edited: what was changed stays as it is typed, the rest follows the record. */
export function useEdits<Stored, Values extends object>(
  stored: Stored,
  toValues: (stored: Stored) => Values,
) {
  const [edits, setEdits] = useState<Partial<Values>>({})
  /** Puts the changes into the record as it is by now. */
  const editsOn = (stored: Stored): Values => ({ ...toValues(stored), ...edits })
  return {
    form: editsOn(stored),
    editsOn,
    edit: (change: Partial<Values>) => setEdits((edits) => ({ ...edits, ...change })),
    discard: () => setEdits({}),
  }
}

/** The payload of a checked form. Throws its first error, if others' changes have made it wrong. */
export function accepted<Payload>(checked: { payload: Payload } | { errors: object }): Payload {
  if ("errors" in checked) throw new Error(Object.values(checked.errors)[0])
  return checked.payload
}
