import { useEffect, useReducer } from "react"
import { flushSync } from "react-dom"

/**
 * Radix hands Escape to the top layer one render after a layer has come or gone, and on a busy machine a key
 * arrives before that: it would close the dialog under the one just opened. Any render that is forced takes the
 * pending ones with it, and the window hears the key before Radix does. It stands once in every window.
 */
export function useEscapeOnTop() {
  const [, render] = useReducer((count: number) => count + 1, 0)
  useEffect(() => {
    const catchUp = ({ key }: KeyboardEvent) => key === "Escape" && flushSync(render)
    window.addEventListener("keydown", catchUp, { capture: true })
    return () => window.removeEventListener("keydown", catchUp, { capture: true })
  }, [])
}
