/*
 * Shows the widgets for choosing: tabs, a row of date presets, a date range and a view mode. The
 * presets and the range field edit the same state, and which preset is marked is worked out from
 * the range at each render. The two therefore cannot disagree, whichever of them was used last.
 */
import { useState } from "react"
import { businessToday } from "../../common/business-day.ts"
import {
  DATE_PRESETS,
  type DateRange,
  detectPreset,
  formatRangeLabel,
  resolvePreset,
} from "../../common/formats/date-ranges.ts"
import { DateRangeField } from "../shell/kit/fields/date-range-field.tsx"
import { SegmentedControl } from "../shell/kit/fields/segmented-control.tsx"
import { Tab, TabPanel, TabStrip, Tabs } from "../shell/kit/sections/tabs.tsx"
import { type ViewMode, ViewModeToggle2 } from "../shell/kit/sections/view-mode-toggle.tsx"
import { Specimen } from "./specimen.tsx"

export function Choices() {
  const today = businessToday()
  // Only the first render uses this initial value.
  const [range, setRange] = useState<DateRange>(resolvePreset("last7", today))
  const [viewMode, setViewMode] = useState<ViewMode>("modal")
  // A range that fits no preset marks no segment and highlights the range field instead. Clearing
  // sets both ends to empty strings, and the label then falls back to "Todas las fechas".
  const preset = detectPreset(range, today)
  return (
    <Specimen title="Elección">
      <Tabs defaultValue="variable">
        <TabStrip aria-label="Gastos">
          <Tab value="variable">Variables</Tab>
          <Tab value="fixed">Fijos</Tab>
          <Tab value="history">Historial</Tab>
        </TabStrip>
        <TabPanel value="variable" className="quiet pt-2 text-sm">
          Gastos del día a día.
        </TabPanel>
        <TabPanel value="fixed" className="quiet pt-2 text-sm">
          Arriendo, servicios, nómina.
        </TabPanel>
      </Tabs>
      <SegmentedControl
        ariaLabel="Periodo"
        options={DATE_PRESETS}
        value={preset ?? "custom"}
        onChange={(key) => setRange(resolvePreset(key, today))}
      />
      <DateRangeField
        {...range}
        highlighted={!preset}
        onChange={(from, to) => setRange({ from, to })}
        onClear={() => setRange({ from: "", to: "" })}
      />
      <p className="quiet text-sm">{formatRangeLabel(range) || "Todas las fechas"}</p>
      <ViewModeToggle2 value={viewMode} onChange={setViewMode} className="justify-self-start self-start" />
    </Specimen>
  )
}
