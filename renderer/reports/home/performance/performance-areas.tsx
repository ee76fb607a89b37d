/*
 * Draws one area per visible series over the days of a report, with a tooltip that gives the day
 * and the amounts. The series key holds the parts together: it names the field in each day's data,
 * the colour variable, the gradient and the entry in `CONFIG`. Hiding a series drops its gradient
 * and its area but leaves the data alone.
 */
import { Area, AreaChart, CartesianGrid, XAxis, YAxis } from "recharts"
import { readDay } from "../../../../common/business-day.ts"
import { capitalize, formatDayText } from "../../../../common/formats/date-time.ts"
import { formatCompactMoney, formatCurrency } from "../../../../common/formats/numbers.ts"
import type { PerformanceReport } from "../../../../common/reports/performance.ts"
import { ChartContainer, ChartTooltip, ChartTooltipContent } from "../../../shell/kit/figures/chart.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { SERIES_META, type SeriesKey } from "./series.ts"

/**
 * Turns the list into a lookup by key, so that `sales` leads to its label, colour and dash. The
 * chart container takes it whole, and the tooltip finds the name and the mark of each amount in
 * it.
 */
const CONFIG = Object.fromEntries(SERIES_META.map(({ key, ...look }) => [key, look]))

/** "Lunes 07 de diciembre del 2026" */
const formatTooltipDate = (date: string) =>
  readDay(date) ? capitalize(formatDayText(date, "dddd DD [de] MMMM [del] YYYY")) : date

/** In a file of its own, so that the cards do not wait for the chart library. */
export const PerformanceAreas = ({
  series,
  hidden,
}: {
  /**
   * One entry per day, with its `date` and an amount under each series key.
   */
  series: PerformanceReport["series"]
  hidden: ReadonlySet<SeriesKey>
}) => {
  // Filtering keeps the order of `SERIES_META`, and later areas are painted over earlier ones, so
  // the expenses lie on top.
  const visible = SERIES_META.filter(({ key }) => !hidden.has(key))
  // The areas overlap rather than stack, so each fill fades from 22% to nothing and lets the
  // others show through. `fillOpacity` is set to 1 because the library's lower default would thin
  // the gradient further. Gradient ids such as `fill-sales` count for the whole page, so a second
  // chart with the same ids would clash with this one. On the axis, days that would come closer
  // than 24 pixels go without a label.
  return (
    <ChartContainer config={CONFIG} className="h-[280px]">
      <AreaChart data={series} margin={{ top: 8, right: 8, bottom: 0, left: 0 }} aria-label="Rendimiento">
        <defs>
          {visible.map(({ key }) => (
            <linearGradient key={key} id={`fill-${key}`} x1="0" y1="0" x2="0" y2="1">
              <stop offset="0" stopColor={`var(--color-${key})`} stopOpacity={0.22} />
              <stop offset="1" stopColor={`var(--color-${key})`} stopOpacity={0} />
            </linearGradient>
          ))}
        </defs>
        <CartesianGrid vertical={false} />
        <XAxis
          dataKey="date"
          tickFormatter={(date: string) => formatDayText(date, "D MMM")}
          minTickGap={24}
          tickMargin={8}
          tickLine={false}
          axisLine={false}
        />
        <YAxis width="auto" tickFormatter={formatCompactMoney} tickLine={false} axisLine={false} />
        <ChartTooltip
          content={
            <ChartTooltipContent
              labelFormatter={(date) => formatTooltipDate(String(date))}
              formatter={(value, key) => (
                <>
                  <i
                    aria-hidden
                    className={joinClasses(CONFIG[key]?.isDashed && "dashed")}
                    style={{ "--mark": `var(--color-${key})` }}
                  />
                  <span className="name">{CONFIG[key]?.label}</span>
                  <b className="money">{formatCurrency(Number(value))}</b>
                </>
              )}
            />
          }
        />
        {visible.map(({ key, isDashed }) => (
          <Area
            key={key}
            dataKey={key}
            type="monotone"
            stroke={`var(--color-${key})`}
            strokeWidth={2}
            strokeDasharray={isDashed ? "6 4" : undefined}
            fill={`url(#fill-${key})`}
            fillOpacity={1}
            activeDot={{ r: 4, strokeWidth: 2, stroke: "hsl(var(--card))" }}
            animationDuration={500}
            animationEasing="ease-out"
          />
        ))}
      </AreaChart>
    </ChartContainer>
  )
}
