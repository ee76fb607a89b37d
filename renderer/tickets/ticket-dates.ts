import type { DayText } from "../../common/business-day.ts"
import { capitalize, formatDayText, formatInBogota } from "../../common/formats/date-time.ts"

// A ticket tells the shop's time, as its printed receipt does, wherever the machine stands.

export const formatDate = (moment: string | Date) => formatInBogota(moment, "D MMM YYYY")

export const formatDay = (day: DayText) => formatDayText(day, "D MMM YYYY")

export const formatDateTime = (moment: string) => formatInBogota(moment, "DD/MM/YYYY h:mm aa")

/** "Jue 14 May 2026 · 6:12 Pm" */
export const formatHeaderMoment = (moment: string) =>
  formatInBogota(moment, "ddd D MMM YYYY · h:mm a").replace(/\S+/g, capitalize)
