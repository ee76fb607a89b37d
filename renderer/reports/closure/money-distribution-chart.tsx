/*
 * Draws three bars from a day's breakdown: cash, transfers and credit. The three amounts become
 * rows that carry their own label and fill, which the axis, the tooltip and the bars then read by
 * name.
 */
import { Bar, BarChart, CartesianGrid, LabelList, XAxis, YAxis } from "recharts"
import { formatCompactMoney, formatCurrency } from "../../../common/formats/numbers.ts"
import type { ClosureBreakdown } from "../../../common/reports/day-breakdown.ts"
import { ChartContainer, ChartTooltip, ChartTooltipContent } from "../../shell/kit/figures/chart.tsx"
import { DashboardCard } from "../cards/dashboard-card.tsx"

/**
 * The keys tie the chart together: the same words name the amounts below, look up the labels and
 * form the --color- variables of the fills. Rename one in all places or its bar loses its label or
 * colour.
 */
const CONFIG = {
  cash: { label: "Efectivo", color: "hsl(var(--chart-2))" },
  transfer: { label: "Consignación", color: "hsl(var(--chart-1))" },
  credit: { label: "Crédito", color: "hsl(var(--chart-4))" },
}

/** What came in, and what was given on credit. */
export function MoneyDistributionChart({ breakdown }: { breakdown: ClosureBreakdown }) {
  const { totalCashCollected: cash, totalConsignCollected: transfer, saleCredit: credit } = breakdown
  // Decides whether the description explains that credit holds the whole sale. With 30_000 in
  // cashCollectToday and 0 in consignCollectToday the sum is above 0 and the sentence is added;
  // with both at 0 it is left out. The bars are thus not parts of one total when something has
  // been paid off.
  const isPaidInPart = breakdown.cashCollectToday + breakdown.consignCollectToday > 0
  // Object.entries keeps the order in which the keys are written, so this literal sets the bars
  // from left to right. It also types each key as a plain string, which is why the lookup needs
  // the cast.
  const bars = Object.entries({ cash, transfer, credit }).map(([key, amount]) => ({
    key,
    label: CONFIG[key as keyof typeof CONFIG].label,
    amount,
    fill: `var(--color-${key})`,
  }))
  return (
    <DashboardCard
      title="¿Dónde está el dinero?"
      description={`Recogido en efectivo y consignación, y lo dado a crédito${isPaidInPart ? ". El crédito es la venta entera, también lo ya abonado." : ""}`}
    >
      <ChartContainer config={CONFIG} className="h-[220px]">
        <BarChart data={bars} margin={{ top: 20, right: 12 }} aria-label="¿Dónde está el dinero?">
          <CartesianGrid vertical={false} strokeDasharray="3 3" />
          <XAxis dataKey="label" tickLine={false} axisLine={false} tickMargin={8} />
          <YAxis width="auto" tickFormatter={formatCompactMoney} tickLine={false} axisLine={false} />
          <ChartTooltip
            content={
              <ChartTooltipContent
                hideLabel
                formatter={(value, _name, { payload: { label } }) => (
                  <>
                    <span className="name">{label}</span>
                    <b>{formatCurrency(Number(value))}</b>
                  </>
                )}
              />
            }
          />
          <Bar dataKey="amount" radius={[6, 6, 0, 0]} maxBarSize={72} isAnimationActive={false}>
            <LabelList
              position="top"
              className="fill-foreground"
              formatter={(amount) => formatCompactMoney(Number(amount))}
            />
          </Bar>
        </BarChart>
      </ChartContainer>
    </DashboardCard>
  )
}
