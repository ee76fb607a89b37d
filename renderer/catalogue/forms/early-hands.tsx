import { createContext, type RefObject, use, useEffect, useLayoutEffect, useRef } from "react"
import {
  createScanBuffer,
  isScanTerminator,
  isTransparentKey,
  looksPrinted,
  pushScanKey,
  readScanCode,
} from "../../shell/catalogue/scan-buffer.ts"
import { focusField } from "../../shell/kit/keyboard/focus.ts"

/** What somebody has begun in a form while its product was still being read. */
export interface EarlyHands {
  typed: string
  /** Where a field was pressed that wasn't there yet. */
  pressed?: [x: number, y: number]
}

/** Notes what is meant for the fields, for as long as something else stands in their place. */
export function useEarlyHands(hands: EarlyHands) {
  useEffect(() => {
    const over = new AbortController()
    let burst = createScanBuffer()
    const noteKey = ({ key = "", ctrlKey, metaKey, altKey, timeStamp }: KeyboardEvent) => {
      const scanned = isScanTerminator(key) && readScanCode(burst, timeStamp)
      if (!isTransparentKey(key)) burst = pushScanKey(burst, key, timeStamp)
      if (scanned) hands.typed = hands.typed.slice(0, -scanned.length)
      else if (key === "Backspace") hands.typed = hands.typed.slice(0, -1)
      else if (key.length === 1 && !ctrlKey && !metaKey && !altKey) hands.typed += key
    }
    const notePress = ({ detail, clientX, clientY }: MouseEvent) => {
      // The second half of a double click on the list means no field.
      if (detail === 1) hands.pressed = [clientX, clientY]
    }
    window.addEventListener("keydown", noteKey, { capture: true, signal: over.signal })
    window.addEventListener("mousedown", notePress, { capture: true, signal: over.signal })
    return () => over.abort()
  }, [hands])
}

export const EarlyHandsContext = createContext<{ hands: EarlyHands; startIn?: string } | null>(null)

const TEXT_FIELD = "input:not([type=checkbox], [type=radio], [type=file]), textarea"

function fieldAt(point: EarlyHands["pressed"]) {
  const under = point && document.elementFromPoint(...point)
  return (
    under?.closest<HTMLElement>(TEXT_FIELD) ??
    under?.closest(".field")?.querySelector<HTMLElement>(TEXT_FIELD)
  )
}

/**
 * Begins in the field that was pressed, in the list or here, with what was typed since. Where there is no such field,
 * none gets the keys that still come: a price would be written behind the name. Nor does any while a code is scanned,
 * whose end and Enter would be saved as a price.
 */
export function useEarlyStart(fields: RefObject<HTMLElement | null>) {
  const early = use(EarlyHandsContext)
  const begun = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    if (!early) return
    const { hands, startIn } = early
    if (!startIn && !hands.typed && !hands.pressed) return
    const field = looksPrinted(hands.typed)
      ? null
      : (fieldAt(hands.pressed) ?? fields.current!.querySelector<HTMLElement>(`[name="${startIn}"]`))
    begun.current = field
    if (field) return focusField(field)
    fields.current!.tabIndex = -1
    fields.current!.focus()
  }, [early, fields])
  useEffect(() => {
    // A blank was to scroll the list, and would empty a marked figure.
    const typed = early?.hands.typed.trimStart()
    if (typed && begun.current) document.execCommand("insertText", false, typed)
  }, [early])
}
