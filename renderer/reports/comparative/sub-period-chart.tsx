/*
 * Draws sales as grouped bars, one group per stretch and one bar per period. Labels and breakdown
 * become a config and rows that share the keys p0, p1 and so on, and bars, colours and tooltip
 * names meet through those keys. The periods within each stretch must therefore stand in the same
 * order as periodLabels.
 */
import { Bar, BarChart, CartesianGrid, XAxis, YAxis } from "recharts"
import { formatCompactMoney, formatCurrency } from "../../../common/formats/numbers.ts"
import type { ComparativeReportData } from "../../../common/reports/comparisons.ts"
import { ChartContainer, ChartTooltip, ChartTooltipContent } from "../../shell/kit/figures/chart.tsx"
import { DashboardCard } from "../cards/dashboard-card.tsx"
import { periodColor } from "./comparison.ts"

/**
 * Goes by position because a label may hold spaces, which can't stand as they are in a CSS
 * variable name like --color-p0.
 */
const periodKey = (index: number) => `p${index}`

/** Each stretch of the period beside the same stretch of those before it. */
export function SubPeriodChart({
  periodLabels,
  breakdown,
}: {
  /**
   * Also the React keys of legend and bars, so two periods must not share a label.
   */
  periodLabels: readonly string[]
  breakdown: ComparativeReportData["breakdown"]
}) {
  // Takes the number of labels as the total, so the last period gets the strongest colour, as in
  // the metric tiles.
  const colorOf = (index: number) => periodColor(index, periodLabels.length)
  // Labels Abril and Mayo give p0 and p1, each with its name and colour. The tooltip looks the
  // name up here by key.
  const config = Object.fromEntries(
    periodLabels.map((label, index) => [periodKey(index), { label, color: colorOf(index) }]),
  )
  // One flat row per stretch, as recharts reads each bar by its dataKey: "Mes 1" with sales of 100
  // and 150 becomes { label: "Mes 1", p0: 100, p1: 150 }.
  const rows = breakdown.map(({ label, periods }) => ({
    label,
    ...Object.fromEntries(periods.map(({ sales }, index) => [periodKey(index), sales])),
  }))
  return (
    <DashboardCard
      title="Ventas por sub-periodo"
      description="Cada tramo del periodo frente al mismo tramo de los anteriores"
      actions={
        <ul className="flex flex-wrap gap-x-4 text-xs">
          {periodLabels.map((label, index) => (
            <li key={label} className="flex items-center gap-1.5">
              <i aria-hidden className="dot" style={{ background: colorOf(index) }} />
              {label}
            </li>
          ))}
        </ul>
      }
    >
      <ChartContainer config={config} className="h-[260px]">
        <BarChart data={rows} margin={{ top: 8, right: 8 }} aria-label="Ventas por sub-periodo">
          <CartesianGrid vertical={false} />
          <XAxis dataKey="label" tickLine={false} axisLine={false} tickMargin={8} />
          <YAxis width="auto" tickFormatter={formatCompactMoney} tickLine={false} axisLine={false} />
          <ChartTooltip
            content={
              <ChartTooltipContent
                formatter={(value, key, { color }) => (
                  <>
                    <i aria-hidden style={{ "--mark": color }} />
                    <span className="name">{config[key]?.label}</span>
                    <b>{formatCurrency(Number(value))}</b>
                  </>
                )}
              />
            }
          />
          {periodLabels.map((label, index) => (
            <Bar
              key={label}
              dataKey={periodKey(index)}
              fill={`var(--color-${periodKey(index)})`}
              radius={[4, 4, 0, 0]}
              maxBarSize={36}
              isAnimationActive={false}
            />
          ))}
        </BarChart>
      </ChartContainer>
    </DashboardCard>
  )
}
