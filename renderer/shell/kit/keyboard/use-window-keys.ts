import { useEffect, useEffectEvent } from "react"

type KeyAction = (event: KeyboardEvent) => unknown

/**
 * Keys that work wherever the focus is, text fields included, by names such as "F4", "Ctrl+G" and "Ctrl+Enter". A held
 * key acts once. An action that answers false leaves the key its usual effect.
 */
export function useWindowKeys(actions: Record<string, KeyAction>) {
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.altKey || event.shiftKey) return
    const pressed = (event.ctrlKey || event.metaKey ? `Ctrl+${event.key}` : event.key).toLowerCase()
    const action = Object.entries(actions).find(([name]) => name.toLowerCase() === pressed)?.[1]
    if (action && (event.repeat || action(event) !== false)) event.preventDefault()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKey(event)
    window.addEventListener("keydown", listener)
    return () => window.removeEventListener("keydown", listener)
  }, [])
}
