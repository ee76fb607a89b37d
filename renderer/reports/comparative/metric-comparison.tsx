/*
 * Draws one tile per metric, with the latest figure in large, its change as a badge, and a bar for
 * each period. MetricComparison passes the periods, which must run from oldest to latest, through
 * buildMetricComparisons and gives each result to a MetricTile. The tone of the change picks the
 * classes and the icon.
 */
import { ArrowDownRight, ArrowUpRight, Minus } from "lucide-react"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { Skeleton } from "../../shell/kit/skeleton.tsx"
import {
  buildMetricComparisons,
  type ComparablePeriod,
  type MetricComparisonView,
  type Trend,
} from "./comparison.ts"

/**
 * Typed over Trend, so a new tone without a class here fails to compile.
 */
export const TONE_TEXT: Record<Trend, string> = { positive: "is-good", negative: "is-bad", neutral: "quiet" }
const TONE_PILL = { positive: "good", negative: "bad", neutral: "neutral" } as const
const TONE_ICON = { positive: ArrowUpRight, negative: ArrowDownRight, neutral: Minus }

/** Sales, profit and margin, each over all the periods. */
export const MetricComparison = ({ periods }: { periods: readonly ComparablePeriod[] }) => (
  <section className="metric-comparison" aria-label="Comparación por métrica">
    {buildMetricComparisons(periods).map((metric) => (
      <MetricTile key={metric.key} metric={metric} />
    ))}
  </section>
)

/**
 * The rows use the period labels as keys, so labels must differ within a metric. A ratio of 0.25
 * becomes a bar 25% wide, and its aria-label carries the figure, since the bar counts as an image.
 */
function MetricTile({ metric: { label, bars, delta } }: { metric: MetricComparisonView }) {
  // toReversed makes a copy, so the rows below still run from oldest to latest. With a single
  // period, previous is undefined and the tile shows the latest label instead of "frente a".
  const [latest, previous] = bars.toReversed()
  // Without growth there is no delta; neutral then just fills the lookup, as no badge is drawn.
  const Icon = TONE_ICON[delta?.tone ?? "neutral"]
  return (
    <article className="panel">
      <div className="flex items-center justify-between">
        <h2>{label}</h2>
        {delta && (
          <Badge tone={TONE_PILL[delta.tone]}>
            <Icon aria-hidden />
            {delta.primary}
          </Badge>
        )}
      </div>
      <strong>{latest?.value}</strong>
      <p>
        {delta && previous ? (
          <>
            {delta.secondary && <span className={TONE_TEXT[delta.tone]}>{delta.secondary} </span>}
            frente a {previous.label}
          </>
        ) : (
          latest?.label
        )}
      </p>
      <ul>
        {bars.map((bar) => (
          <li key={bar.label}>
            <span className="flex items-center gap-2">
              <i aria-hidden className="dot" style={{ background: bar.color }} />
              <Cut className="flex-1" text={bar.label} />
              <b className="money">{bar.value}</b>
            </span>
            <span className="bar" role="img" aria-label={`${label} ${bar.label}: ${bar.value}`}>
              <i style={{ width: `${bar.ratio * 100}%`, background: bar.color }} />
            </span>
          </li>
        ))}
      </ul>
    </article>
  )
}

/**
 * Three tiles for the three metrics, each with two rows, as with the default count of two periods.
 */
export const MetricComparisonSkeleton = () => (
  <div className="metric-comparison" role="status" aria-label="Cargando la comparación">
    {[1, 2, 3].map((tile) => (
      <div key={tile} className="panel">
        <Skeleton className="h-4 w-20" />
        <Skeleton className="my-2 h-7 w-36" />
        <Skeleton className="mt-3 h-6" />
        <Skeleton className="mt-3 h-6" />
      </div>
    ))}
  </div>
)
