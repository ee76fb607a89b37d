/*
 * Compares two or three periods of a chosen size and lets the user move through time.
 * useComparativeReport holds size, count and offset; the controls call its setters, the query
 * follows, and the resulting periods feed the headline, date range, tiles, chart and table. The
 * breakdown goes through stretchesOf once and is then shared, so chart and table use the same
 * names.
 */
import { ChevronLeft, ChevronRight } from "lucide-react"
import type { ReactNode } from "react"
import { Button } from "../../shell/kit/button.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { BreakdownTable } from "./breakdown-table.tsx"
import { GRANULARITY_OPTIONS, useComparativeReport } from "./comparative-queries.ts"
import { formatCompactRange, headline, stretchesOf } from "./comparison.ts"
import { ComparisonPage } from "./comparison-page.tsx"
import { MetricComparison } from "./metric-comparison.tsx"
import { SubPeriodChart } from "./sub-period-chart.tsx"

const COUNT_OPTIONS = [
  { value: "2", label: "2 períodos" },
  { value: "3", label: "3 períodos" },
]

/**
 * The date range runs from the start of the first period to the end of the last, so it relies on
 * their running from oldest to latest. Until a report says whether one can go forward, an offset
 * above 0 decides. "a la fecha" is added at offset 0 alone, where the latest period is the current
 * one.
 */
export function PeriodsTab({ modeSwitch }: { modeSwitch: ReactNode }) {
  // Its setGranularity and setCount also return the offset to 0, so the tab doesn't have to.
  const report = useComparativeReport()
  const { granularity, count, offset, query } = report
  const { data } = query
  const periods = data?.periods ?? []
  // Needs both: no sales in any period, and no breakdown. Periods at 0 that still have a breakdown
  // are drawn as usual. Without data both halves hold, so this is true while loading too.
  const isEmpty = periods.every(({ sales }) => sales === 0) && !data?.breakdown.length
  return (
    <ComparisonPage
      query={query}
      subtitle={
        periods.length > 0
          ? headline(periods) + (offset === 0 ? " · a la fecha" : "")
          : "El periodo actual frente a los anteriores del mismo tamaño"
      }
      controls={
        <>
          {modeSwitch}
          <SegmentedControl
            size="sm"
            ariaLabel="Tamaño del periodo"
            options={GRANULARITY_OPTIONS}
            value={granularity}
            onChange={report.setGranularity}
          />
          <SegmentedControl
            size="sm"
            ariaLabel="Cantidad de periodos"
            options={COUNT_OPTIONS}
            value={String(count)}
            onChange={(chosen) => report.setCount(Number(chosen))}
          />
          <PeriodNavigator
            label={periods.length > 0 ? formatCompactRange(periods[0]!.from, periods.at(-1)!.to) : "—"}
            isAtToday={offset === 0}
            canGoForward={data?.canGoForward ?? offset > 0}
            disabled={query.isLoading}
            onBack={report.goBack}
            onForward={report.goForward}
            onToday={report.goToToday}
          />
        </>
      }
      emptyHint={
        isEmpty &&
        "No hay ventas en ninguno de los periodos. Prueba con otro tamaño o retrocede en el tiempo."
      }
    >
      {(report) => {
        // Here report is the loaded data, which hides the hook's result of the same name; the
        // setters can't be reached through it.
        const breakdown = stretchesOf(report)
        return (
          <>
            <MetricComparison periods={periods} />
            {breakdown.length > 0 && (
              <SubPeriodChart periodLabels={periods.map(({ label }) => label)} breakdown={breakdown} />
            )}
            <BreakdownTable periods={periods} breakdown={breakdown} />
          </>
        )
      }}
    </ComparisonPage>
  )
}

/**
 * Keeps no state of its own: the arrows and Hoy call back to the hook, and the new offset returns
 * as props. disabled locks all three buttons while a query loads without data, whereas
 * canGoForward limits just the right arrow.
 */
function PeriodNavigator({
  label,
  isAtToday,
  canGoForward,
  disabled,
  onBack,
  onForward,
  onToday,
}: {
  label: string
  /**
   * Shows Hoy as pressed. The button stays usable, and setting the offset to 0 again changes
   * nothing.
   */
  isAtToday: boolean
  canGoForward: boolean
  disabled: boolean
  onBack: () => void
  onForward: () => void
  onToday: () => void
}) {
  return (
    <fieldset className="ml-auto flex items-center gap-1" aria-label="Periodos que se comparan">
      <IconButton icon={ChevronLeft} label="Periodos anteriores" disabled={disabled} onClick={onBack} />
      <span className="money min-w-40 text-center text-sm">{label}</span>
      <IconButton
        icon={ChevronRight}
        label="Periodos siguientes"
        disabled={disabled || !canGoForward}
        onClick={onForward}
      />
      <Button
        variant="outline"
        size="sm"
        className={joinClasses(isAtToday && "on")}
        aria-pressed={isAtToday}
        disabled={disabled}
        onClick={onToday}
      >
        Hoy
      </Button>
    </fieldset>
  )
}
