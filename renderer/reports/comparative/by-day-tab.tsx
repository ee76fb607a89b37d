/*
 * Draws the comparison of one day of the month across two or three months. The hook holds the
 * chosen day and count and runs the query; the tab turns the resulting periods into a subtitle, an
 * empty hint and a note on shorter months, and passes them with the controls to ComparisonPage. A
 * change in a control goes back through the hook's setters, which changes the query.
 */
import { ChevronLeft, ChevronRight } from "lucide-react"
import type { ReactNode } from "react"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { useComparativeDayReport } from "./comparative-queries.ts"
import { headline } from "./comparison.ts"
import { ComparisonPage } from "./comparison-page.tsx"
import { MetricComparison } from "./metric-comparison.tsx"

/**
 * Values are text, so ByDayTab wraps the count in String on the way in and in Number on the way
 * out.
 */
const COUNT_OPTIONS = [
  { value: "2", label: "2 meses" },
  { value: "3", label: "3 meses" },
]

export function ByDayTab({ modeSwitch }: { modeSwitch: ReactNode }) {
  const { query, day, setDay, lastDay, count, setCount } = useComparativeDayReport()
  // Empty until data arrives. every() on an empty list is true, so the empty hint is already set
  // by then; ComparisonPage reads it once a report is there.
  const periods = query.data?.periods ?? []
  // Names the periods flagged as lacking the asked day. With day 31 and one flagged period
  // labelled Febrero, the note reads "Febrero no tiene día 31: se usó su último día."
  const clamped = periods.filter((period) => period.clamped).map(({ label }) => label)
  return (
    <ComparisonPage
      query={query}
      subtitle={
        periods.length > 0
          ? `Día ${day} de cada mes · ${headline(periods)}`
          : "Un mismo día del mes frente a los meses anteriores"
      }
      controls={
        <>
          {modeSwitch}
          <DayStepper day={day} lastDay={lastDay} onChange={setDay} />
          <SegmentedControl
            size="sm"
            ariaLabel="Cantidad de meses"
            options={COUNT_OPTIONS}
            value={String(count)}
            onChange={(chosen) => setCount(Number(chosen))}
          />
        </>
      }
      emptyHint={
        periods.every(({ sales }) => sales === 0) && `No hubo ventas el día ${day} en ninguno de los meses.`
      }
    >
      {() => (
        <>
          <MetricComparison periods={periods} />
          {clamped.length > 0 && (
            <p className="quiet text-sm">
              {clamped.join(", ")} {clamped.length === 1 ? "no tiene" : "no tienen"} día {day}: se usó su
              último día.
            </p>
          )}
        </>
      )}
    </ComparisonPage>
  )
}

/**
 * Steps or jumps between day 1 and lastDay. The arrows send day - 1 or day + 1 unchecked, so
 * disabling them at both ends keeps the value in range: on day 30 of a 30-day month the right
 * arrow is off.
 */
const DayStepper = ({
  day,
  lastDay,
  onChange,
}: {
  day: number
  /**
   * Length of the current month, so 31 is on offer just when this month has it.
   */
  lastDay: number
  onChange: (day: number) => void
}) => (
  <div className="flex items-center gap-1">
    <IconButton
      icon={ChevronLeft}
      label="Día anterior"
      disabled={day === 1}
      onClick={() => onChange(day - 1)}
    />
    <span className="text-sm">Día</span>
    <Select value={String(day)} onValueChange={(chosen) => onChange(Number(chosen))}>
      <SelectTrigger aria-label="Día del mes a comparar" className="w-20">
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        {Array.from({ length: lastDay }, (_, index) => (
          <SelectItem key={index} value={String(index + 1)}>
            {index + 1}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
    <IconButton
      icon={ChevronRight}
      label="Día siguiente"
      disabled={day === lastDay}
      onClick={() => onChange(day + 1)}
    />
  </div>
)
