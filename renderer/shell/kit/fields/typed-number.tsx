import { type ChangeEvent, type ComponentProps, useLayoutEffect, useState } from "react"
import { Input } from "./input.tsx"
import { draftOf, draftSigns, groupDraft, isDraft, readDraft } from "./number-draft.ts"

export type TypedNumberProps = Omit<ComponentProps<"input">, "value" | "onChange" | "type"> & {
  value: number | null
  /** Null for an emptied field. */
  onType: (value: number | null) => void
  prefix?: string
  suffix?: string
  decimalScale?: number
  allowNegative?: boolean
  isAllowed?: (typed: { floatValue: number | undefined }) => boolean
}

interface Typing {
  field: HTMLInputElement
  draft: string
  /** How many signs of the draft stand before the caret. */
  caret: number
}

/**
 * A number written as the tables write it, "21.500,5". It reports what a person types and never its own
 * rounding of what it was given, and it leaves a half-typed number such as "0," alone.
 */
export function TypedNumber({
  value,
  onType,
  onBlur,
  prefix = "",
  suffix = "",
  decimalScale,
  // What is stored below zero keeps its minus, even where none may be typed.
  allowNegative = (value ?? 0) < 0,
  isAllowed,
  ...props
}: TypedNumberProps) {
  const [typing, setTyping] = useState<Typing>()
  const isTyping = typing && (readDraft(typing.draft, decimalScale) ?? 0) === (value ?? 0)
  const draft = isTyping ? typing.draft : draftOf(value, decimalScale)
  const shown = draft && groupDraft(draft).replace(/^-?/, (sign) => sign + prefix) + suffix
  /** What a piece of the field's text holds of the draft. */
  const ofDraft = (text: string) => draftSigns(draft.includes(".") ? text : text.replaceAll(".", ""))

  useLayoutEffect(() => {
    if (!typing || typing.field !== document.activeElement) return
    let place = typing.caret === 0 && !draft.startsWith("-") ? prefix.length : 0
    while (place < shown.length && ofDraft(shown.slice(0, place)).length < typing.caret) place++
    typing.field.setSelectionRange(place, place)
  }, [typing])

  /** The draft on either side of the caret. Only the event tells a typed point from one that the field put in. */
  function readChange({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) {
    const { data, inputType = "" } = nativeEvent as Partial<InputEvent>
    const typed = inputType.startsWith("delete") ? "" : data
    // No key: an undo, or a scanner's code being taken back.
    if (typeof typed !== "string") return { before: draftOf(readDraft(draftSigns(target.value))), after: "" }
    const end = target.selectionEnd ?? target.value.length
    const kept = ofDraft(target.value.slice(0, end - typed.length))
    const after = ofDraft(target.value.slice(end))
    // A point of the field's own would be put back, and Delete would never get past it.
    const isStuck = inputType === "deleteContentForward" && kept + after === draft
    return { before: kept + draftSigns(typed), after: isStuck ? after.slice(1) : after }
  }

  function onChange(event: ChangeEvent<HTMLInputElement>) {
    const { before, after } = readChange(event)
    const next = before + after
    const number = readDraft(next, decimalScale)
    const isTaken =
      isDraft(next, decimalScale) &&
      (allowNegative || !next.startsWith("-")) &&
      (isAllowed?.({ floatValue: number ?? undefined }) ?? true)
    const kept = isTaken ? next : draft
    setTyping({ field: event.target, draft: kept, caret: kept.length - after.length })
    if (kept !== draft) onType(number)
  }

  return (
    <Input
      inputMode="decimal"
      value={shown}
      onChange={onChange}
      onBlur={(event) => {
        setTyping(undefined)
        onBlur?.(event)
      }}
      {...props}
    />
  )
}
