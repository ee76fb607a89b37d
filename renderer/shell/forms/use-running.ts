import { useRef, useState } from "react"

/** One piece of work at a time: a second press while it runs does nothing, even before the screen shows it. */
export function useRunning() {
  const [isRunning, setRunning] = useState(false)
  const mark = useRef(false)
  const run = async (work: () => Promise<unknown>) => {
    if (mark.current) return
    mark.current = true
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
