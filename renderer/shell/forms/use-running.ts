import { useLayoutEffect, useRef, useState } from "react"
import { notePlace } from "../kit/keyboard/focus.ts"

/**
 * One piece of work at a time: a second press while it runs does nothing, even before the screen shows it. After it the
 * keyboard is where the press was, though the button may be gone.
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
