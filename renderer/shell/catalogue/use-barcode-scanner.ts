import { type RefObject, useEffect, useEffectEvent, useRef } from "react"
import {
  createScanBuffer,
  DEFAULT_SCAN_CONFIG,
  isScanTerminator,
  isTransparentKey,
  pushScanKey,
  readScanCode,
  type ScanConfig,
} from "./scan-buffer.ts"

const TEXT_FIELD =
  'input:not([type="checkbox"], [type="radio"], [type="button"], [type="submit"]), textarea, [contenteditable]'

/** A code scanned into another text field is meant for that field. */
export const isDefaultScanTarget = (element: Element | null, ownInput: Element | null | undefined) =>
  element === ownInput || !element?.matches(TEXT_FIELD)

/** Gives what puts a field back as it is now. */
function rememberText(field: Element) {
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return () => {}
  const { value, selectionStart, selectionEnd } = field
  return () => {
    // Past React's own setter, so that the field's owner hears of it as of any typing.
    Reflect.set(Object.getPrototypeOf(field), "value", value, field)
    field.dispatchEvent(new Event("input", { bubbles: true }))
    if (selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd)
  }
}

/**
 * Hands over every code that a scanner types anywhere in the window. The characters reach the focused
 * element as usual, until `takeBack` is called; only the key that ends an accepted scan is swallowed.
 */
export function useBarcodeScanner({
  enabled = true,
  onScan,
  ownInputRef,
  isAllowedTarget,
  remember,
  config = DEFAULT_SCAN_CONFIG,
}: {
  enabled?: boolean
  onScan: (code: string, takeBack: () => void) => void
  /** The screen's own search field. */
  ownInputRef?: RefObject<HTMLElement | null>
  /** Decides in place of `isDefaultScanTarget`, given the focused element. */
  isAllowedTarget?: (element: Element | null, code: string) => boolean
  /** For what a field's owner keeps beside its text: gives what brings that back. */
  remember?: (field: Element) => (() => void) | undefined
  config?: ScanConfig
}) {
  const buffer = useRef(createScanBuffer())
  /** By field, since a dialog may open in the middle of a code. */
  const undoings = useRef(new Map<Element, () => void>())

  const watch = useEffectEvent((event: KeyboardEvent) => {
    const isShortcut = event.ctrlKey || event.metaKey || event.altKey
    // A field filled in by the browser sends a key press without a key.
    const key = event.key ?? ""
    if (!isShortcut && isTransparentKey(key)) return
    const burst = buffer.current
    buffer.current = createScanBuffer()
    // A held key repeats as fast as a scanner types.
    if (isShortcut || event.repeat) return

    // When the key was pressed, not when the window got to it: a slow repaint must not cut a code in two.
    const pressedAt = event.timeStamp
    if (!isScanTerminator(key)) {
      buffer.current = pushScanKey(burst, key, pressedAt, config)
      if (buffer.current.chars.length <= 1) undoings.current = new Map()
      const field = document.activeElement
      if (field && !undoings.current.has(field)) {
        const [undoTyping, undoRest] = [rememberText(field), remember?.(field)]
        undoings.current.set(field, () => {
          undoTyping()
          undoRest?.()
        })
      }
      return
    }
    const code = readScanCode(burst, pressedAt, config)
    if (code === null) return
    const focused = document.activeElement
    if (!(isAllowedTarget?.(focused, code) ?? isDefaultScanTarget(focused, ownInputRef?.current))) return
    event.preventDefault()
    event.stopImmediatePropagation()
    onScan(code, () => {
      for (const undo of undoings.current.values()) undo()
    })
  })

  useEffect(() => {
    if (!enabled) return
    const listener = (event: KeyboardEvent) => watch(event)
    window.addEventListener("keydown", listener, true)
    return () => {
      window.removeEventListener("keydown", listener, true)
      buffer.current = createScanBuffer()
    }
  }, [enabled])
}
