import { type ReactNode, useRef } from "react"
import { useKeptFocus } from "./kept-focus.ts"

/** The fields of a form. While they are sent they take no keys: what is typed then would be lost without a word. */
export function SentFields({ isSaving, children }: { isSaving: boolean; children: ReactNode }) {
  const keepFocus = useKeptFocus()
  const wasSaving = useRef(false)
  // The last moment before the field with the focus is disabled.
  if (isSaving && !wasSaving.current) keepFocus()
  wasSaving.current = isSaving
  return (
    <fieldset disabled={isSaving} className="contents">
      {children}
    </fieldset>
  )
}
