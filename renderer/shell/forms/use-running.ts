import { useLayoutEffect, useRef, useState } from "react"
import { notePlace } from "../kit/keyboard/focus.ts"

/**
 * For a button that starts some work: a second press does nothing while the work runs. When it has ended, the focus
 * returns to the button, or near it if the button is gone.
 */
export function useRunning() {
  const [isRunning, setRunning] = useState(false)
  const mark = useRef(false)
  const giveBack = useRef<() => void>(null)
  useLayoutEffect(() => {
    if (!isRunning) giveBack.current?.()
  }, [isRunning])
  const run = async (work: () => Promise<unknown>) => {
    if (mark.current) return
    mark.current = true
    giveBack.current = notePlace()
    setRunning(true)
    try {
      await work()
    } finally {
      mark.current = false
      setRunning(false)
    }
  }
  return [isRunning, run] as const
}
