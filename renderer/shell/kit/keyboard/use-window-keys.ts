import { useEffect, useEffectEvent } from "react"

/**
 * Keys that work wherever the focus is, text fields included, by names such as "F4" and "Ctrl+G". A held key acts
 * once. An action that answers false leaves the key its usual effect.
 */
export function useWindowKeys(actions: Record<string, (event: KeyboardEvent) => unknown>) {
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.altKey || event.shiftKey) return
    const action = actions[event.ctrlKey || event.metaKey ? `Ctrl+${event.key.toUpperCase()}` : event.key]
    if (action && (event.repeat || action(event) !== false)) event.preventDefault()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKey(event)
    window.addEventListener("keydown", listener)
    return () => window.removeEventListener("keydown", listener)
  }, [])
}
