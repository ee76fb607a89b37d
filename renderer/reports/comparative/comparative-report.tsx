/*
 * Shows the tab named by the address and hands it the mode switch, which each tab places among its
 * own controls.
 */
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { useAddressTab } from "../../shell/routing/use-address-tab.ts"
import { ByDayTab } from "./by-day-tab.tsx"
import { PeriodsTab } from "./periods-tab.tsx"

const MODE_OPTIONS = [
  { value: "periods", label: "Periodos" },
  { value: "by-day", label: "Mismo día" },
] as const

/** How the business does now beside how it did before. */
export function ComparativeReport() {
  const [tab, chooseTab] = useAddressTab(["periods", "by-day"])
  const modeSwitch = (
    <SegmentedControl
      size="sm"
      ariaLabel="Tipo de comparación"
      options={MODE_OPTIONS}
      value={tab}
      onChange={chooseTab}
    />
  )
  // One tab is mounted at a time, so switching drops the other's day, count or offset, which live
  // in its hook's state.
  return tab === "periods" ? <PeriodsTab modeSwitch={modeSwitch} /> : <ByDayTab modeSwitch={modeSwitch} />
}
