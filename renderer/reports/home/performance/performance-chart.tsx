/*
 * Lets the user choose a period and shows its totals and its chart. A preset or a pair of custom
 * dates becomes one range, the range goes to the query, and the report that comes back feeds both
 * parts. The totals are also switches: they change the `hidden` set, which the chart reads to
 * leave series out.
 */
import { lazy, Suspense, useState } from "react"
import { formatDayText } from "../../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import type { PerformanceReport } from "../../../../common/reports/performance.ts"
import { useBusinessToday } from "../../../shell/business-clock.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Alert } from "../../../shell/kit/alert.tsx"
import { DateRangeField } from "../../../shell/kit/fields/date-range-field.tsx"
import { SegmentedControl } from "../../../shell/kit/fields/segmented-control.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { Skeleton } from "../../../shell/kit/skeleton.tsx"
import { DashboardCard } from "../../cards/dashboard-card.tsx"
import { usePerformance } from "../dashboard-service.ts"
import { type ChartPreset, PRESETS, rangeOf } from "./chart-range.ts"
import { SERIES_META, type SeriesKey } from "./series.ts"

/**
 * Rendered only once a report is there, so the chart library is fetched then and the totals need
 * not wait for it. `lazy` expects a default export, hence the wrapping. It has to stay outside the
 * component, since a new lazy component per render would mount the chart again each time.
 */
const PerformanceAreas = lazy(async () => ({
  default: (await import("./performance-areas.tsx")).PerformanceAreas,
}))

const formatXAxis = (date: string) => formatDayText(date, "D MMM")

/** Sales, profit, credits and expenses, day by day. */
export function PerformanceChart() {
  // Presets are worked out from this day on each render, so they move along when the business day
  // changes, while custom dates stay as chosen.
  const today = useBusinessToday()
  const [preset, setPreset] = useState<ChartPreset>("last7")
  const [custom, setCustom] = useState(() => rangeOf("last7", today))
  const [hidden, setHidden] = useState<ReadonlySet<SeriesKey>>(new Set())
  const range = preset === "custom" ? custom : rangeOf(preset, today)
  // Day texts sort like the calendar, so comparing them as text is enough. Any day sorts after an
  // empty text, so without the first check a range whose end is not filled in yet would count as
  // backwards.
  const isBackwards = range.to !== "" && range.from > range.to
  // Called for a backwards range too, as a hook cannot be skipped; the warning then takes the
  // place of its result.
  const performance = usePerformance(range)
  // `isLoading` means there is nothing to show yet, `isFetching` that any request is under way.
  // Together they tell a refresh, with the former chart still on screen, from the first load.
  const { isLoading, isFetching } = performance

  const choosePreset = (chosen: ChartPreset) => {
    // The dates to edit are those on screen.
    if (chosen === "custom") setCustom(range)
    setPreset(chosen)
  }
  const toggle = (key: SeriesKey) => {
    // A copy, because React would not notice a change within the same set.
    const next = new Set(hidden)
    // `delete` tells whether the key was there, so one call both checks and removes: a hidden
    // series comes back, a visible one is added to the hidden ones.
    if (!next.delete(key)) next.add(key)
    // At least one series stays visible. With three of the four hidden, a click on the last would
    // make the set as large as the list, and the change is dropped.
    if (next.size < SERIES_META.length) setHidden(next)
  }

  // Serves twice: called without a report it is the waiting state, and with one it is the content.
  // Both have the same frame, so the card keeps its shape when the data arrives.
  const chart = (report?: PerformanceReport) => (
    <>
      <SalesChartTotals totals={report?.totals} hidden={hidden} onToggle={toggle} />
      <div className="chart-area" aria-busy={isFetching} data-refreshing={isFetching && !isLoading}>
        <Suspense fallback={<Skeleton className="h-full" />}>
          {isLoading ? (
            <Skeleton className="h-full" />
          ) : (
            <PerformanceAreas series={report?.series ?? []} hidden={hidden} />
          )}
        </Suspense>
      </div>
    </>
  )

  return (
    <DashboardCard
      title="Rendimiento"
      description={
        range.from &&
        range.to &&
        `${formatXAxis(range.from)} — ${formatXAxis(range.to)} · No incluye gastos fijos`
      }
      actions={
        <SegmentedControl
          size="sm"
          ariaLabel="Periodo de la gráfica"
          options={PRESETS}
          value={preset}
          onChange={choosePreset}
        />
      }
    >
      {preset === "custom" && (
        <DateRangeField
          className="mb-3 self-start"
          from={custom.from}
          to={custom.to}
          latest={today}
          onChange={(from, to) => setCustom({ from, to })}
        />
      )}
      {isBackwards ? (
        <Alert variant="warning">La primera fecha va después de la última.</Alert>
      ) : (
        <Loaded query={performance} what="el rendimiento del periodo" waiting={chart()}>
          {chart}
        </Loaded>
      )}
    </DashboardCard>
  )
}

/** The sums of the range, each of which takes its series off the chart and puts it back. */
const SalesChartTotals = ({
  totals,
  hidden,
  onToggle,
}: {
  /**
   * Undefined until the report is there; each sum is then a grey placeholder instead of a button,
   * and nothing can be switched.
   */
  totals: PerformanceReport["totals"] | undefined
  hidden: ReadonlySet<SeriesKey>
  onToggle: (key: SeriesKey) => void
}) => (
  <div className="figure-row totals">
    {SERIES_META.map(({ key, label, color, isDashed }) =>
      totals ? (
        <button
          key={key}
          type="button"
          aria-pressed={!hidden.has(key)}
          className={joinClasses(hidden.has(key) && "dimmed")}
          title={`${hidden.has(key) ? "Mostrar" : "Ocultar"} ${label} en la gráfica`}
          onClick={() => onToggle(key)}
        >
          <small>
            <i aria-hidden className={joinClasses(isDashed && "dashed")} style={{ "--mark": color }} />
            {label}
          </small>
          <b className="money">{formatCurrency(totals[key])}</b>
        </button>
      ) : (
        <div key={key} aria-hidden>
          <Skeleton className="mb-2 h-3 w-14" />
          <Skeleton className="h-4 w-24 max-w-full" />
        </div>
      ),
    )}
  </div>
)
