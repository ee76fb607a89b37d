/*
 * Charts a customer's purchases by day over a preset or custom range. Choosing a preset sets the
 * range, the range is part of the query's key, and a new key brings new points for ChartCanvas to
 * draw. A custom range is edited through the date field instead. The tooltip shows the figures of
 * one day, with profit and margin only for those allowed to see them. The spinner is laid over the
 * panel, whose minimum height keeps the page from jumping.
 */
import { useQuery } from "@tanstack/react-query"
import { memo, useState } from "react"
import { CartesianGrid, LabelList, Line, LineChart, XAxis } from "recharts"
import type { CustomerSalesChart } from "../../../common/access/customers.ts"
import { formatDayText } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { getCustomerSalesChart } from "../../shell/customers/customer-service.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { DateRangeField } from "../../shell/kit/fields/date-range-field.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { ChartContainer, ChartTooltip } from "../../shell/kit/figures/chart.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { compactLabel, computeAxisInterval } from "./chart-labels.ts"
import { isAskable, RANGE_PRESETS, type RangePreset, resolvePresetRange } from "./chart-range.ts"
import { profitColor, withDecimals } from "./history-filters.ts"

type Point = CustomerSalesChart["points"][number]

const salesChartConfig = { total: { label: "Compras", color: "hsl(var(--primary))" } }
/** Beyond a year the dots run into one another, and thousands of them would hold the window. */
const MOST_DOTS = 366

/**
 * Takes undefined because an end left empty is read from the reply, which may not have come yet.
 */
const formatHumanDate = (day: string | undefined) => formatDayText(day, "D MMM YYYY")

/**
 * Memoized on its single prop, so a parent that redraws for other reasons, with the same customer,
 * does not redraw the chart.
 */
export const SalesChart = memo(function SalesChart({ customerId }: { customerId: number | undefined }) {
  const [preset, setPreset] = useState<RangePreset>("30d")
  // Worked out once, on mounting, by passing a function. On 30 June the 30-day preset gives 1 June
  // to 30 June, both ends included. The initial preset above must name the same span, or the
  // control and the chart would disagree.
  const [range, setRange] = useState(() => resolvePresetRange("30d"))
  // Both dates are in the key, so each range has its own cache entry and going back to one can
  // reuse it. The query does not start by itself without a customer, or while a custom range
  // starts after its end.
  const chart = useQuery({
    queryKey: ["customer-sales-chart", customerId, range.startDate, range.endDate],
    // The assertion on customerId rests on enabled below, which holds the query back until there
    // is an id.
    queryFn: () => getCustomerSalesChart(customerId!, range),
    enabled: Boolean(customerId) && isAskable(range),
    meta: { inSnapshot: false },
  })
  const { data, isLoading } = chart
  // Choosing "custom" leaves the range as it was, so the date field opens on the dates of the last
  // preset and nothing new is fetched until one of them changes.
  const selectPreset = (chosen: RangePreset) => {
    setPreset(chosen)
    if (chosen !== "custom") setRange(resolvePresetRange(chosen))
  }

  // Used both while there is no data to show and for a reply without points. During loading it is
  // false, which leaves the place to the spinner.
  const nothing = !isLoading && <p className="quiet text-center">No hay datos para el rango seleccionado.</p>
  return (
    <section className="panel">
      <header>
        <div>
          <h2>Actividad de compras</h2>
          <p>
            {formatHumanDate(range.startDate || data?.startDate)} —{" "}
            {formatHumanDate(range.endDate || data?.endDate)}
          </p>
        </div>
        <div className="flex flex-wrap items-center gap-2">
          {preset === "custom" && (
            <DateRangeField
              from={range.startDate}
              to={range.endDate}
              onChange={(startDate, endDate) => setRange({ startDate, endDate })}
            />
          )}
          <SegmentedControl
            ariaLabel="Rango de fechas"
            options={RANGE_PRESETS}
            value={preset}
            onChange={selectPreset}
          />
        </div>
      </header>
      <div className="body relative min-h-72 justify-center">
        <Loaded query={chart} what="la gráfica" tellsStale waiting={nothing}>
          {({ points }) => (points.length > 0 ? <ChartCanvas points={points} /> : nothing)}
        </Loaded>
        {isLoading && (
          <div className="pointer-events-none absolute inset-0 grid place-items-center">
            <Spinner label="Cargando la gráfica" />
          </div>
        )}
      </div>
    </section>
  )
})

/**
 * Labels thin out as days grow: 90 points give an interval of 9, so nine dates are skipped between
 * two shown, while up to 14 points show them all. Amounts stand over days with purchases only,
 * shortened so that 35000 reads "35k", and the top margin leaves room for the label of the highest
 * point. Past MOST_DOTS the line is drawn without dots.
 */
const ChartCanvas = ({ points }: { points: Point[] }) => (
  <ChartContainer config={salesChartConfig} className="h-64">
    <LineChart data={points} margin={{ top: 24, right: 24, left: 24 }} aria-label="Compras por día">
      <CartesianGrid vertical={false} strokeDasharray="3 3" />
      <XAxis
        dataKey="date"
        tickFormatter={(day: string) => formatDayText(day, "D MMM")}
        interval={computeAxisInterval(points.length)}
        tickLine={false}
        axisLine={false}
        tickMargin={8}
        minTickGap={16}
      />
      <ChartTooltip
        cursor={{ strokeDasharray: "3 3" }}
        content={({ active, payload }) => active && payload[0] && <SalesTooltip point={payload[0].payload} />}
      />
      <Line
        dataKey="total"
        type="monotone"
        stroke="var(--color-total)"
        strokeWidth={2}
        dot={points.length <= MOST_DOTS && { r: 3, fill: "var(--color-total)", strokeWidth: 0 }}
        activeDot={{ r: 5 }}
        isAnimationActive={false}
      >
        <LabelList
          content={({ x, y, value }) =>
            Number(value) > 0 ? (
              <text x={x} y={y} dy={-10} textAnchor="middle" className="fill-foreground text-2xs">
                {compactLabel(Number(value))}
              </text>
            ) : null
          }
        />
      </Line>
    </LineChart>
  </ChartContainer>
)

/**
 * The limits belong to the upper band: exactly 30 is "is-good" and exactly 15 "is-due".
 */
const marginClass = (margin: number) => (margin >= 30 ? "is-good" : margin >= 15 ? "is-due" : "is-bad")

/**
 * A day without purchases shows its total and "Sin compras" but no profit or margin, even to those
 * who may see them, as there was no sale to earn on.
 */
function SalesTooltip({ point: { date, total, profit, margin } }: { point: Point }) {
  const { canViewProfit } = usePermissions()
  return (
    <div className="chart-tip">
      <div className="title">{formatDayText(date, "dddd D [de] MMMM, YYYY")}</div>
      <Row name="Total" value={formatCurrency(total)} />
      {total <= 0 && <div className="quiet">Sin compras</div>}
      {total > 0 && canViewProfit && (
        <>
          <Row name="Ganancia" value={formatCurrency(profit)} tone={profitColor(profit)} />
          <Row name="Margen" value={`${withDecimals(margin, 2)}%`} tone={marginClass(margin)} />
        </>
      )}
    </div>
  )
}

/**
 * Without a tone the value gets no class and keeps the tooltip's own colour.
 */
const Row = ({ name, value, tone }: { name: string; value: string; tone?: string }) => (
  <div className="row">
    <span className="name">{name}</span>
    <b className={tone}>{value}</b>
  </div>
)
