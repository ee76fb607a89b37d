/*
 * Draws the sales of a day as a line over its hours. The query comes from the parent, and Loaded
 * chooses what stands in the card: the chart with its hours, or the same chart without them under
 * a spinner. Sharing one frame for both keeps the card at the same height while it waits.
 */
import type { UseQueryResult } from "@tanstack/react-query"
import { CartesianGrid, Line, LineChart, XAxis, YAxis } from "recharts"
import { formatCompactMoney, formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import type { SalesByHourReport } from "../../../common/reports/performance.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { ChartContainer, ChartTooltip, ChartTooltipContent } from "../../shell/kit/figures/chart.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { DashboardCard } from "../cards/dashboard-card.tsx"

/**
 * The key "total" is also the dataKey of the line and the end of the --color-total variable it is
 * drawn with, so the three must change together.
 */
const CONFIG = { total: { label: "Venta", color: "hsl(var(--chart-1))" } }

/**
 * Turns an hour of 0 to 23 into one of a twelve-hour clock. Both 0 and 12 leave a remainder of 0,
 * which the fallback makes 12; 13 gives 1 and 23 gives 11.
 */
const onTwelve = (hour: number) => hour % 12 || 12
/**
 * For the narrow axis: 0 is "12 am", 12 is "12 pm" and 15 is "3 pm".
 */
const shortHour = (hour: number) => `${onTwelve(hour)} ${hour < 12 ? "am" : "pm"}`
/**
 * For the tooltip, which has more room: 15 is "3:00 p. m.".
 */
const fullHour = (hour: number) => `${onTwelve(hour)}:00 ${hour < 12 ? "a. m." : "p. m."}`

/**
 * The failure notice gets a margin only when something follows it in the card. HoursChart is a
 * const declared further down, which works because it is first used at rendering, after the module
 * has run.
 */
export const SalesByHourChart = ({ query }: { query: UseQueryResult<SalesByHourReport> }) => (
  <DashboardCard
    title="Venta por horas"
    description="En qué horas se vendió más, cuándo bajó y cuándo no hubo ventas"
  >
    <Loaded
      query={query}
      what="la venta por horas"
      tellsStale
      failed={(notice) => <div className="not-last:mb-3">{notice}</div>}
      waiting={<HoursChart />}
    >
      {({ hours }) => <HoursChart hours={hours} />}
    </Loaded>
  </DashboardCard>
)

/** Without the hours, its empty frame. */
const HoursChart = ({ hours }: { hours?: SalesByHourReport["hours"] }) => (
  <div className="relative">
    <ChartContainer config={CONFIG} className="h-[220px]">
      <LineChart data={hours ?? []} margin={{ top: 8, right: 12 }} aria-label="Venta por horas">
        <CartesianGrid vertical={false} strokeDasharray="3 3" />
        <XAxis
          dataKey="hour"
          interval={2}
          tickFormatter={shortHour}
          tickLine={false}
          axisLine={false}
          tickMargin={8}
        />
        <YAxis width="auto" tickFormatter={formatCompactMoney} tickLine={false} axisLine={false} />
        <ChartTooltip
          content={
            <ChartTooltipContent
              labelFormatter={(_, [item]) => fullHour(item?.payload.hour)}
              formatter={(value, _name, { payload: { count } }) => (
                <>
                  <span className="name">
                    Venta
                    <br />
                    {formatCount(count, "venta", "ventas")}
                  </span>
                  <b>{formatCurrency(Number(value))}</b>
                </>
              )}
            />
          }
        />
        <Line
          dataKey="total"
          type="linear"
          stroke="var(--color-total)"
          strokeWidth={2}
          dot={{ r: 3, fill: "var(--color-total)", strokeWidth: 0 }}
          activeDot={{ r: 5 }}
          isAnimationActive={false}
        />
      </LineChart>
    </ChartContainer>
    {!hours && (
      <div className="absolute inset-0 grid place-items-center">
        <Spinner label="Cargando la venta por horas" />
      </div>
    )}
  </div>
)
