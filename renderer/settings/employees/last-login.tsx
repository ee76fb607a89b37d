import { formatInBogota } from "../../../common/formats/date-time.ts"

/** The short form leaves the hour to the tooltip. */
export function LastLogin({ at, isShort = false }: { at: string | null; isShort?: boolean }) {
  if (!at) return <span className="quiet">Nunca</span>
  const whole = formatInBogota(at, "D MMM YYYY, h:mm a")
  return isShort ? <span title={whole}>{formatInBogota(at, "D MMM YYYY")}</span> : whole
}
