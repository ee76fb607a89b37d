import { dayOf } from "../../../common/business-day.ts"

/** Business days from a moment to now; an unreadable moment is long ago. */
export const daysSince = (moment: Date, now: Date) =>
  Number.isNaN(moment.getTime()) ? Infinity : Temporal.PlainDate.from(dayOf(moment)).until(dayOf(now)).days

/** "ahora", "hace 5 min", "hace 3 h"; nothing for what is six hours old. */
export function recentLabel(moment: Date, now: Date): string | undefined {
  const minutes = Math.floor((now.getTime() - moment.getTime()) / 60_000)
  if (minutes < 1) return "ahora"
  if (minutes < 60) return `hace ${minutes} min`
  if (minutes < 360) return `hace ${Math.floor(minutes / 60)} h`
}
