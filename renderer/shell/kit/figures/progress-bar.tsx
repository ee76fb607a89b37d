import { joinClasses } from "../join-classes.ts"

/** A bar filled to `value`, from 0 to 1. */
export function ProgressBar({
  value,
  ariaLabel,
  thin = false,
  className,
}: {
  value: number
  ariaLabel: string
  thin?: boolean
  className?: string
}) {
  const percent = Math.min(Math.max(value, 0), 1) * 100
  return (
    <div
      role="progressbar"
      aria-label={ariaLabel}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(percent)}
      className={joinClasses("bar", thin && "thin", className)}
    >
      <i style={{ width: `${percent}%` }} />
    </div>
  )
}
