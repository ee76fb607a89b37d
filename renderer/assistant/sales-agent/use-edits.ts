import { useState } from "react"
import { keepOthersChanges } from "../../shell/forms/record-form.tsx"

const NO_EDITS = { first: {}, typed: {} }

/** A stored record being edited: what was changed stays as it is typed, the rest follows the record. */
export function useEdits<Stored, Values extends object>(
  stored: Stored,
  toValues: (stored: Stored) => Values,
) {
  /** The changed fields as they were before, and as they are typed. */
  const [{ first, typed }, setEdits] = useState<{ first: Partial<Values>; typed: Partial<Values> }>(NO_EDITS)
  /** Puts the changes into the record as it is by now. */
  const editsOn = (stored: Stored): Values => {
    const now = toValues(stored)
    return keepOthersChanges({ first: { ...now, ...first }, typed: { ...now, ...typed }, now })
  }
  const edit = (change: Partial<Values>) =>
    setEdits(({ first, typed }) => {
      const now = toValues(stored)
      const fields = Object.keys(change) as (keyof Values)[]
      return {
        first: { ...first, ...Object.fromEntries(fields.map((field) => [field, now[field]])) },
        typed: { ...typed, ...change },
      }
    })
  return { form: editsOn(stored), editsOn, edit, discard: () => setEdits(NO_EDITS) }
}

/** The payload of a checked form. Throws its first error, if others' changes have made it wrong. */
export function accepted<Payload>(checked: { payload: Payload } | { errors: object }): Payload {
  if ("errors" in checked) throw new Error(Object.values(checked.errors)[0])
  return checked.payload
}
