/*
 * Draws the bar above the sales report: the preset periods, a free range of dates, the search, and
 * a slot for the filter button. It keeps no state; dates and text come in as props and changes go
 * out through the two callbacks.
 */
import type { ReactNode } from "react"
import { DATE_PRESETS, detectPreset, resolvePreset } from "../../../common/formats/date-ranges.ts"
import { useBusinessToday } from "../../shell/business-clock.ts"
import { DateRangeField } from "../../shell/kit/fields/date-range-field.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"

export function SalesReportToolbar({
  dateFrom,
  dateTo,
  search,
  onDateRangeChange,
  onSearchChange,
  filters,
}: {
  dateFrom: string
  dateTo: string
  search: string
  onDateRangeChange: (dateFrom: string, dateTo: string) => void
  onSearchChange: (text: string) => void
  /** The button at the right end. */
  filters: ReactNode
}) {
  // The day comes from the business clock, not from the date of this machine.
  const today = useBusinessToday()
  // Worked out from the dates each time, so dates picked by hand that equal a preset light up that
  // preset. When none fits, the date field is highlighted instead.
  const preset = detectPreset({ from: dateFrom, to: dateTo }, today)
  return (
    <div className="toolbar flex-wrap justify-between">
      <div className="flex flex-wrap items-center gap-2">
        <SegmentedControl
          ariaLabel="Periodo del informe"
          options={DATE_PRESETS}
          value={preset}
          onChange={(chosen) => {
            // Uses the same `today` as the detection above, so the preset just chosen is the one
            // recognised afterwards. Only the resulting dates go out, not the preset's name.
            const { from, to } = resolvePreset(chosen, today)
            onDateRangeChange(from, to)
          }}
        />
        <DateRangeField from={dateFrom} to={dateTo} onChange={onDateRangeChange} highlighted={!preset} />
      </div>
      <div className="flex min-w-0 flex-1 basis-80 items-center justify-end gap-2">
        <SearchField
          value={search}
          onChange={onSearchChange}
          placeholder="Buscar cliente o nº de factura"
          ariaLabel="Buscar por cliente o número de factura"
          className="min-w-0"
        />
        {filters}
      </div>
    </div>
  )
}
