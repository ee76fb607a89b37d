import { useEffect, useState } from "react"
import { businessToday, type DayText } from "../../common/business-day.ts"

const CHECK_EVERY_MS = 30_000

/** Today's business day, and after midnight the next one: a page stays open overnight. */
export function useBusinessToday(): DayText {
  const [today, setToday] = useState(() => businessToday())
  useEffect(() => {
    const clock = setInterval(() => setToday(businessToday()), CHECK_EVERY_MS)
    return () => clearInterval(clock)
  }, [])
  return today
}
