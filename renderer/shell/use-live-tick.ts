import { useEffect, useState } from "react"

/** The present, taken anew at every interval. Whoever calls it is drawn again each time: keep forms outside. */
export function useLiveTick(intervalMs = 1000): Date {
  const [now, setNow] = useState(() => new Date())
  useEffect(() => {
    const clock = setInterval(() => setNow(new Date()), intervalMs)
    return () => clearInterval(clock)
  }, [intervalMs])
  return now
}
