/*
 * Shows the chart widgets with a fixed set of five days, one area for sales and one for profit.
 * The series object is the link between the parts: it goes to the container as its configuration,
 * and its keys produce the areas.
 */
import { Area, AreaChart, CartesianGrid, XAxis, YAxis } from "recharts"
import { formatCurrency } from "../../common/formats/numbers.ts"
import { ChartContainer, ChartTooltip, ChartTooltipContent } from "../shell/kit/figures/chart.tsx"
import { Specimen } from "./specimen.tsx"

const WEEK = [
  { day: "9 may", sales: 1840000, profit: 420000 },
  { day: "10 may", sales: 2110000, profit: 480000 },
  { day: "11 may", sales: 1220000, profit: 240000 },
  { day: "12 may", sales: 1170000, profit: 220000 },
  { day: "13 may", sales: 1330000, profit: 280000 },
]

/**
 * Each key must be a field of the rows in WEEK, and it also names the colour variable of its area,
 * such as --color-sales.
 */
const SERIES = {
  sales: { label: "Ventas", color: "hsl(var(--chart-1))" },
  profit: { label: "Ganancia", color: "hsl(var(--chart-2))" },
}

/**
 * Profit is drawn after sales and so lies over it; the faint fill keeps both visible.
 */
export const Charts = () => (
  <Specimen title="Gráfica">
    <ChartContainer config={SERIES} className="h-[240px]">
      <AreaChart data={WEEK} margin={{ left: 8, right: 8 }}>
        <CartesianGrid vertical={false} />
        <XAxis dataKey="day" tickLine={false} axisLine={false} />
        <YAxis hide />
        <ChartTooltip
          content={
            <ChartTooltipContent formatter={(value, name) => `${name}: ${formatCurrency(Number(value))}`} />
          }
        />
        {Object.keys(SERIES).map((key) => (
          <Area
            key={key}
            dataKey={key}
            type="monotone"
            stroke={`var(--color-${key})`}
            fill={`var(--color-${key})`}
            fillOpacity={0.12}
            strokeWidth={2}
          />
        ))}
      </AreaChart>
    </ChartContainer>
  </Specimen>
)
