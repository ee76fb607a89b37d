import type { ReactNode } from "react"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import { joinClasses } from "../join-classes.ts"
import { Skeleton } from "../skeleton.tsx"
import { type FillTone, fillOf } from "./fills.ts"
import { ProgressBar } from "./progress-bar.tsx"

interface Figure {
  label: ReactNode
  value: ReactNode
  hint?: ReactNode
  /** A colour where the sign or state of the figure matters, such as "is-due". */
  valueClassName?: string
}

function FigureCell({ label, value, hint, valueClassName, isLoading }: Figure & { isLoading?: boolean }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd className={valueClassName}>
        {isLoading ? <Skeleton className="my-1 h-4 w-24" /> : value}
        {hint && !isLoading && <small>{hint}</small>}
      </dd>
    </div>
  )
}

/** A strip of figures over a list. */
export function StatStrip({
  ariaLabel,
  items,
  isLoading = false,
  className,
}: {
  ariaLabel: string
  items: readonly Figure[]
  isLoading?: boolean
  className?: string
}) {
  return (
    <dl className={joinClasses("stats", className)} aria-label={ariaLabel} aria-busy={isLoading || undefined}>
      {items.map((item, index) => (
        <FigureCell key={index} {...item} isLoading={isLoading} />
      ))}
    </dl>
  )
}

/** The frame of a report's summary: a `SummaryLead` beside up to four `ReportSummaryCell`s. */
export function SummarySurface({
  ariaLabel,
  className,
  children,
}: {
  ariaLabel: string
  className?: string
  children: ReactNode
}) {
  return (
    <section className={joinClasses("summary", className)} aria-label={ariaLabel}>
      <dl>{children}</dl>
    </section>
  )
}

/** The figure that a summary is about. */
export function SummaryLead({
  label,
  value,
  hint,
  footer,
  className,
}: Omit<Figure, "valueClassName"> & { footer?: ReactNode; className?: string }) {
  return (
    <div className={joinClasses("lead", className)}>
      <dt>{label}</dt>
      <dd>
        {value}
        {hint && <small>{hint}</small>}
        {footer && <div className="foot">{footer}</div>}
      </dd>
    </div>
  )
}

/** One share of a lead figure. */
const SummaryLegendItem = ({ tone, label, value }: { tone: FillTone; label: string; value: number }) => (
  <span className="inline-flex items-center gap-1.5 whitespace-nowrap">
    <i aria-hidden className="size-2 rounded-full" style={{ background: `hsl(${fillOf(tone)})` }} />
    {label} <b className="font-semibold text-foreground">{formatCurrency(value)}</b>
  </span>
)

/** The footer of a lead figure: a bar filled to `ratio`, and what its two parts stand for. */
export const SummaryShares = ({
  ratio,
  ariaLabel,
  filled,
  rest,
}: {
  ratio: number
  ariaLabel: string
  filled: { label: string; value: number }
  rest: { label: string; value: number }
}) => (
  <>
    <ProgressBar value={ratio} tone="good" ariaLabel={ariaLabel} />
    <div className="mt-2 flex flex-wrap gap-x-4 gap-y-1">
      <SummaryLegendItem tone="good" {...filled} />
      <SummaryLegendItem tone="muted" {...rest} />
    </div>
  </>
)

export const ReportSummaryCell = (figure: Figure) => <FigureCell {...figure} />

/** A summary that is still loading. */
export function SummarySkeleton() {
  return (
    <div className="summary" aria-hidden>
      <dl>
        {["lead", "", "", "", ""].map((part, index) => (
          <div key={index} className={part}>
            <Skeleton className="mb-2 h-3 w-24 max-w-full" />
            <Skeleton className={part ? "h-7 w-40 max-w-full" : "h-5 w-28 max-w-full"} />
          </div>
        ))}
      </dl>
    </div>
  )
}

/** One figure on a card of its own. */
export function StatCard({
  title,
  value,
  description,
  icon,
}: {
  title: ReactNode
  /** None while it loads. */
  value: ReactNode
  description?: ReactNode
  icon?: ReactNode
}) {
  return (
    <div className="stat-card">
      <div className="min-w-0">
        <h3>{title}</h3>
        <b>{value ?? <Skeleton className="my-1 h-4 w-24" />}</b>
        {description && <p>{description}</p>}
      </div>
      {icon && <span className="tile info">{icon}</span>}
    </div>
  )
}
