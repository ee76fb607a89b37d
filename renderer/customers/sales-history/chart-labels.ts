import { withDecimals } from "./history-filters.ts"

/** "1.2M", "35k", "900": short enough to stand over a point. */
export function compactLabel(value: number) {
  if (value >= 1_000_000) return `${withDecimals(value / 1_000_000, 1)}M`
  return value >= 1000 ? `${withDecimals(value / 1000, 0)}k` : String(value)
}

/** How many days' labels the axis leaves out between two that it shows. */
export function computeAxisInterval(days: number) {
  if (days <= 14) return 0
  return days <= 60 ? "preserveStartEnd" : Math.floor(days / 10)
}
