import { useEffect, useEffectEvent, useRef } from "react"
import {
  type BurstKey,
  createScanBuffer,
  findScan,
  isScanTerminator,
  isTransparentKey,
  pushScanKey,
} from "./scan-buffer.ts"

const TEXT_FIELD =
  'input:not([type="checkbox"], [type="radio"], [type="button"], [type="submit"]), textarea, [contenteditable]'

/** A code scanned into another text field is meant for that field. */
export const isDefaultScanTarget = (element: Element | null, ownInput: Element | null | undefined) =>
  element === ownInput || !element?.matches(TEXT_FIELD)

/** Remembers the field's text, and gives a function that puts it back. */
function rememberText(field: Element) {
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return () => {}
  const { value, selectionStart, selectionEnd } = field
  return () => {
    // Past React's own setter, so that React takes it for typing.
    Reflect.set(Object.getPrototypeOf(field), "value", value, field)
    field.dispatchEvent(new Event("input", { bubbles: true }))
    if (selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd)
  }
}

interface PressedKey extends BurstKey {
  /** The physical key, whatever character it writes. */
  button: string
  isDown: boolean
  field: Element | null
  /** Puts the field back as it was before. */
  undo(): void
}

const buttonOf = ({ code, key }: KeyboardEvent) => code || key

/** The system repeats a held key after 250 ms at the earliest. Before that, the scanner has pressed the same key. */
const REPEATS_AFTER_MS = 200

/**
 * Hands over every code that a scanner types anywhere in the window. The characters reach the focused
 * element as usual, until `takeBack` is called; only the key that ends an accepted scan is swallowed.
 */
export function useBarcodeScanner({
  onScan,
  isAllowedTarget,
  isKnown = () => false,
  remember,
}: {
  onScan: (code: string, takeBack: () => void) => void
  /** Whether a code is taken that was scanned into the focused element. */
  isAllowedTarget: (element: Element | null, code: string) => boolean
  /** Whether a product has the code, which then is told from what was typed just before it. */
  isKnown?: (code: string) => boolean
  /** Remembers what a screen keeps beside a field's text, and gives a function that puts it back. */
  remember?: (field: Element) => (() => void) | undefined
}) {
  const buffer = useRef(createScanBuffer())
  /** The keys of the burst that is in `buffer`. */
  const keys = useRef<PressedKey[]>([])

  const watch = useEffectEvent((event: KeyboardEvent) => {
    const isShortcut = event.ctrlKey || event.metaKey || event.altKey
    // A field filled in by the browser sends a key press without a key.
    const key = event.key ?? ""
    if (!isShortcut && isTransparentKey(key)) return
    const burst = buffer.current
    buffer.current = createScanBuffer()
    // When the key was pressed, not when the window got to it: a slow repaint must not cut a code in two.
    const pressedAt = event.timeStamp
    const held = event.repeat && keys.current.findLast(({ button }) => button === buttonOf(event))
    // A held key repeats as fast as a scanner types.
    if (isShortcut || (event.repeat && !(held && pressedAt - held.at < REPEATS_AFTER_MS))) return

    const field = document.activeElement
    if (!isScanTerminator(key)) {
      buffer.current = pushScanKey(burst, key, pressedAt)
      if (buffer.current.chars.length <= 1) keys.current = []
      const undoings = field ? [rememberText(field), remember?.(field)] : []
      const undo = () => {
        for (const each of undoings) each?.()
      }
      const pressed = { char: key, at: pressedAt, button: buttonOf(event), isTyped: false, isDown: true }
      if (buffer.current.chars) keys.current.push({ ...pressed, field, undo })
      return
    }
    for (const pressed of keys.current) pressed.isTyped ||= pressed.isDown
    const scan = burst.chars ? findScan(keys.current, pressedAt, isKnown) : undefined
    if (!scan || !isAllowedTarget(field, scan.code)) return
    event.preventDefault()
    event.stopImmediatePropagation()
    const taken = keys.current.slice(scan.start)
    onScan(scan.code, () => {
      // Each field once: a dialog may open in the middle of a code, and its field get the rest.
      const undoings = new Map(taken.toReversed().map(({ field, undo }) => [field, undo]))
      for (const undo of undoings.values()) undo()
      for (const { isTyped, field, char } of taken) {
        if (isTyped && field === document.activeElement) document.execCommand("insertText", false, char)
      }
    })
  })

  /** A scanner releases each key before it presses the next. A key that is still down then was pressed by a person. */
  const release = useEffectEvent((event: KeyboardEvent) => {
    const index = keys.current.findLastIndex(({ isDown, button }) => isDown && button === buttonOf(event))
    const key = keys.current[index]
    if (!key) return
    key.isDown = false
    for (const earlier of keys.current.slice(0, index)) earlier.isTyped ||= earlier.isDown
  })

  useEffect(() => {
    const onPress = (event: KeyboardEvent) => watch(event)
    const onRelease = (event: KeyboardEvent) => release(event)
    window.addEventListener("keydown", onPress, true)
    window.addEventListener("keyup", onRelease, true)
    return () => {
      window.removeEventListener("keydown", onPress, true)
      window.removeEventListener("keyup", onRelease, true)
      buffer.current = createScanBuffer()
    }
  }, [])
}
