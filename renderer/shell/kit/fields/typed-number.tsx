import {
  type ChangeEvent,
  type ComponentProps,
  type MouseEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react"
import { focusField } from "../keyboard/focus.ts"
import { Input } from "./input.tsx"
import {
  draftOf,
  draftOfText,
  draftSigns,
  groupDraft,
  isDraft,
  joinCommaGroups,
  readDraft,
  settlePoints,
} from "./number-draft.ts"

export type TypedNumberProps = Omit<ComponentProps<"input">, "value" | "onChange" | "type"> & {
  value: number | null | undefined
  /** Null for an emptied field. */
  onType: (value: number | null, event: ChangeEvent<HTMLInputElement>) => void
  prefix?: string
  suffix?: string
  /** What stands between the thousands. */
  separator?: "." | " "
  /** A typed point is never one of thousands: it is the decimal key of scales and of their keypads. */
  pointIsDecimal?: boolean
  /** "5,000" is five thousand, though "5,50" is less than six. */
  commaGroups?: boolean
  /** 0 for whole numbers, two or more otherwise. */
  decimalScale?: number
  /** What the owner makes of a typed number, so that this stays as it was typed: an emptied field may count as 1. */
  countsAs?: (typed: number | null | undefined) => number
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
 * rounding of what it was given, and it leaves a half-typed number such as "0," alone. A number that is put in while
 * nobody types is marked, for the next one to replace: 60.000 typed behind 54.000 would be millions.
 */
export function TypedNumber({
  value,
  onType,
  onBlur,
  onMouseDown,
  onClick,
  prefix = "",
  suffix = "",
  separator,
  pointIsDecimal = false,
  commaGroups = false,
  decimalScale = 0,
  countsAs = (typed) => typed || 0,
  // What is stored below zero keeps its minus, even where none may be typed.
  allowNegative = (value ?? 0) < 0,
  isAllowed,
  ref,
  ...props
}: TypedNumberProps) {
  // A field of whole numbers takes "12,5" for its form to refuse: without the comma it would be 125.
  const decimals = decimalScale || undefined
  const [typing, setTyping] = useState<Typing>()
  const wasClicked = useRef(false)
  const element = useRef<HTMLInputElement>(null)
  useImperativeHandle(ref, () => element.current!, [])
  const isTyping = typing && countsAs(readDraft(typing.draft)) === countsAs(value)
  const draft = isTyping ? typing.draft : draftOf(value, decimals)
  const shown = draft && groupDraft(draft, separator).replace(/^-?/, (sign) => sign + prefix) + suffix

  useLayoutEffect(() => {
    if (!typing || typing.field !== document.activeElement) return
    const isBeforeCaret = (place: number) => {
      const text = shown.slice(0, place)
      return draftSigns(draft.includes(".") ? text : text.replaceAll(".", "")).length < typing.caret
    }
    let place = typing.caret === 0 && !draft.startsWith("-") ? prefix.length : 0
    while (place < shown.length && isBeforeCaret(place)) place++
    typing.field.setSelectionRange(place, place)
  }, [typing])

  const drawn = useRef({ shown, typing })
  /** What was typed so far, by each text that the field has shown. */
  const drafts = useRef(new Map<string, string>())
  useLayoutEffect(() => {
    drafts.current.set(shown, draft)
    const before = drawn.current
    drawn.current = { shown, typing }
    // Without the focus, too: a message may lie over the field, which gets the keyboard back as it left it.
    if (shown !== before.shown && typing === before.typing)
      element.current!.setSelectionRange(0, shown.length)
  }, [shown, typing])

  /** The draft as the change would have it, and how many of its signs then stand behind the caret. */
  function readChange({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) {
    const { data, inputType = "" } = nativeEvent as Partial<InputEvent>
    const inserted = inputType.startsWith("delete") ? "" : data
    // No key: an undo, or a scanner's code being taken back. "5.0" must come back as it was, to become 5.000.
    if (typeof inserted !== "string") {
      // The browser undoes by places in a text that the field has rewritten since, and may join two numbers.
      const unknown = inputType.startsWith("history") ? draft : settle(draftOfText(target.value))
      return { next: drafts.current.get(target.value) ?? unknown, behind: 0 }
    }

    // The text before the change tells the field's own points from those in the inserted text.
    const end = target.selectionEnd ?? target.value.length
    const split = (text: string) => ({
      kept: draftSigns(text.slice(0, end - inserted.length)),
      after: draftSigns(text.slice(text.length - (target.value.length - end))),
    })
    const settled = settlePoints(shown)
    const isAtEnd = split(shown).after === ""
    // A digit more makes 50.000 of "5.000", but where it may be a fourth decimal, and a digit less makes 500.
    const isOpen = settled.includes(",") || /\D/.test(inserted) || (inserted !== "" && decimalScale > 3)
    const { kept, after } = split(isOpen && isAtEnd && draft.includes(".") ? shown : settled)
    const typed = pointIsDecimal ? inserted.replace(/^([^.,]*)\.([^.,]*)$/, "$1,$2") : inserted
    // A separator would be put back, and Delete would never get past it.
    const isStuck = inputType === "deleteContentForward" && kept + after === draftSigns(settled)
    const rest = isStuck ? after.slice(1) : after
    const isPasted = inserted.length > 1
    // What holds no number stays as it is, to be refused: a letter would empty a marked field.
    const joined = kept + (draftOfText(typed) || typed) + rest
    const next = commaGroups ? joinCommaGroups(joined, isPasted) : joined
    // Who pastes more decimals than fit sees what is left of them.
    return { next: isPasted && !rest ? settle(next) : next, behind: rest.length }
  }
  const settle = (text: string) => {
    const number = readDraft(text)
    return number === null ? text : draftOf(number, decimals)
  }

  function onChange(event: ChangeEvent<HTMLInputElement>) {
    const { next, behind } = readChange(event)
    const number = readDraft(next)
    const isTaken =
      isDraft(next, decimals) &&
      (allowNegative || !next.startsWith("-")) &&
      (isAllowed?.({ floatValue: number ?? undefined }) ?? true)
    if (!isTaken) return refuse(event)
    setTyping({ field: event.target, draft: next, caret: next.length - behind })
    if (next !== draft) onType(number, event)
  }

  /** Leaves the field as it was, with its mark: the next digits would join those that they are to replace. */
  function refuse({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) {
    const end = target.selectionEnd ?? target.value.length
    const start = end - ((nativeEvent as Partial<InputEvent>).data?.length ?? 0)
    const behind = target.value.length - end
    target.value = shown
    target.setSelectionRange(start, shown.length - behind)
  }

  return (
    <Input
      ref={element}
      inputMode="decimal"
      value={shown}
      onChange={onChange}
      onBlur={(event) => {
        setTyping(undefined)
        wasClicked.current = false
        onBlur?.(event)
      }}
      onMouseDown={(event: MouseEvent<HTMLInputElement>) => {
        // The first click selects the whole number, or a typed 12 would join the 2 that is there.
        if (!wasClicked.current && !isTyping) {
          event.preventDefault()
          focusField(event.currentTarget)
        }
        wasClicked.current = true
        onMouseDown?.(event)
      }}
      onClick={(event) => {
        // Its label was clicked, which leaves the caret behind the number.
        if (!wasClicked.current && !isTyping) focusField(event.currentTarget)
        wasClicked.current = true
        onClick?.(event)
      }}
      {...props}
    />
  )
}
