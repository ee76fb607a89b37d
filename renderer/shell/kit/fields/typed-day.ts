import { readDay } from "../../../../common/business-day.ts"

/** The day in a date field. Whoever types 2025 passes through the years 2, 20 and 202: those are none yet. */
export const typedDay = (text: string) => (/^(19|[2-9]\d)\d\d-/.test(text) ? readDay(text) : undefined)
