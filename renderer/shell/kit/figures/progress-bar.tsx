import { joinClasses } from "../join-classes.ts"
import { type FillTone, fillOf } from "./fills.ts"

/** A share from 0 to 1. What is no finite number, such as a division by zero, is none. */
export const clampRatio = (value: number) => (Number.isFinite(value) ? Math.min(Math.max(value, 0), 1) : 0)

/** A bar filled to `value`, from 0 to 1. */
export function ProgressBar({
  value,
  ariaLabel,
  tone,
  marker,
  markerLabel,
  thin = false,
  className,
}: {
  value: number
  ariaLabel: string
  tone?: FillTone
  /** Where `value` should stand by now, from 0 to 1. */
  marker?: number
  markerLabel?: string
  thin?: boolean
  className?: string
}) {
  const percent = clampRatio(value) * 100
  return (
    <div
      role="progressbar"
      aria-label={ariaLabel}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(percent)}
      className={joinClasses("bar", thin && "thin", className)}
      style={tone && { "--tone": fillOf(tone) }}
    >
      <i style={{ width: `${percent}%` }} />
      {marker !== undefined && (
        <b aria-hidden title={markerLabel} style={{ left: `${clampRatio(marker) * 100}%` }} />
      )}
    </div>
  )
}
