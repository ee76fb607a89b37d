/*
 * Holds what the two comparison tabs ask for and fetches the matching reports. Each hook keeps its
 * choices in component state, takes the current business day as reference, and puts every request
 * parameter in the query key, so a changed choice or a new business day leads to another query.
 * Both keys begin with "comparative-report", the key ComparisonPage gives its refresh button.
 */
import { useQuery } from "@tanstack/react-query"
import { useState } from "react"
import type { DayText } from "../../../common/business-day.ts"
import type {
  ComparativeReportData,
  DayComparativeReportData,
  Granularity,
} from "../../../common/reports/comparisons.ts"
import { useBusinessToday } from "../../shell/business-clock.ts"
import { api, payloadOf } from "../../shell/http/api.ts"

export const GRANULARITY_OPTIONS: { value: Granularity; label: string }[] = [
  { value: "weekly", label: "Semanal" },
  { value: "biweekly", label: "Quincenal" },
  { value: "monthly", label: "Mensual" },
  { value: "quarterly", label: "Trimestral" },
  { value: "semiannual", label: "Semestral" },
  { value: "annual", label: "Anual" },
]
const DEFAULT_GRANULARITY: Granularity = "monthly"
/** How many periods stand side by side, the latest included. */
const DEFAULT_COUNT = 2

interface PeriodsAsked {
  granularity: Granularity
  reference: DayText
  count: number
  /** How many periods back. */
  offset: number
}

interface DaysAsked {
  reference: DayText
  /** Of the month. */
  day: number
  count: number
}

const getComparativeReport = (params: PeriodsAsked) =>
  payloadOf(api.get<ComparativeReportData>("/pos-reports/comparative", { params: { ...params } }))

const getComparativeDayReport = (params: DaysAsked) =>
  payloadOf(api.get<DayComparativeReportData>("/pos-reports/comparative/by-day", { params: { ...params } }))

/** The current periods beside those before them. */
export function useComparativeReport() {
  const reference = useBusinessToday()
  const [granularity, setGranularity] = useState(DEFAULT_GRANULARITY)
  const [count, setCount] = useState(DEFAULT_COUNT)
  const [offset, setOffset] = useState(0)
  const query = useQuery({
    queryKey: ["comparative-report", granularity, reference, count, offset],
    queryFn: () => getComparativeReport({ granularity, reference, count, offset }),
  })
  return {
    query,
    granularity,
    // The offset counts periods of the chosen size: 3 back is three months when monthly, but three
    // years when annual. Keeping it would jump to another time, so the view returns to the latest
    // periods.
    setGranularity(chosen: Granularity) {
      setGranularity(chosen)
      setOffset(0)
    },
    count,
    // A new count starts again from the latest periods as well.
    setCount(chosen: number) {
      setCount(chosen)
      setOffset(0)
    },
    offset,
    goBack: () => setOffset(offset + 1),
    // Stops at 0, the current periods: from 1 it goes to 0, and from 0 it stays there.
    goForward: () => setOffset(Math.max(offset - 1, 0)),
    goToToday: () => setOffset(0),
  }
}

/** One day of this month beside the same day of the months before. */
export function useComparativeDayReport() {
  const reference = useBusinessToday()
  const today = Temporal.PlainDate.from(reference)
  // Today's day is just the starting value; later renders keep the choice even when the business
  // day moves on.
  const [chosenDay, setDay] = useState(today.day)
  const [count, setCount] = useState(DEFAULT_COUNT)
  // The month can end while the page is open, and the next one be shorter.
  const day = Math.min(chosenDay, today.daysInMonth)
  // The key holds the limited day, not the chosen one. With 31 chosen in a 30-day month, day 30 is
  // asked for, while 31 stays in state and counts again in a longer month.
  const query = useQuery({
    queryKey: ["comparative-report", "by-day", reference, day, count],
    queryFn: () => getComparativeDayReport({ reference, day, count }),
  })
  return { query, day, setDay, lastDay: today.daysInMonth, count, setCount }
}
