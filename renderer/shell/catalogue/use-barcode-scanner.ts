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

/**
 * Hands over every code that a scanner types anywhere in the window. The characters reach the focused
 * element as usual; only the key that ends an accepted scan is swallowed.
 */
export function useBarcodeScanner({
  enabled = true,
  onScan,
  ownInputRef,
  isAllowedTarget,
  config = DEFAULT_SCAN_CONFIG,
}: {
  enabled?: boolean
  onScan: (code: string) => void
  /** The screen's own search field. */
  ownInputRef?: RefObject<HTMLElement | null>
  /** Decides in place of `isDefaultScanTarget`, given the focused element. */
  isAllowedTarget?: (element: Element | null) => boolean
  config?: ScanConfig
}) {
  const buffer = useRef(createScanBuffer())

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
      return
    }
    const code = readScanCode(burst, pressedAt, config)
    if (code === null) return
    const focused = document.activeElement
    if (!(isAllowedTarget?.(focused) ?? isDefaultScanTarget(focused, ownInputRef?.current))) return
    event.preventDefault()
    event.stopImmediatePropagation()
    onScan(code)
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
