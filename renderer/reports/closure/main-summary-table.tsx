import type { UseQueryResult } from "@tanstack/react-query"
import type { DailyClosureReport } from "../../../common/reports/daily-closure.ts"
import { buildDayBreakdown } from "../../../common/reports/day-breakdown.ts"
import type { SalesByHourReport } from "../../../common/reports/performance.ts"
import type { TodaySummary } from "../../../common/reports/today-summary.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { DashboardCard } from "../cards/dashboard-card.tsx"
import { ClosureBreakdownSections } from "./closure-sections.tsx"
import { MoneyDistributionChart } from "./money-distribution-chart.tsx"
import { SalesByHourChart } from "./sales-by-hour-chart.tsx"

/** The charts of a day beside all its lines. What was paid on purchases is not known before `day` has come. */
export function MainSummaryTable({
  data,
  day,
  hours,
}: {
  data: DailyClosureReport
  day: UseQueryResult<TodaySummary>
  hours: UseQueryResult<SalesByHourReport>
}) {
  // After a failure, what an earlier read gave would stand beside newer totals.
  const isKnown = day.data && !day.error
  const breakdown = buildDayBreakdown(data, isKnown ? (day.data.purchases?.paymentsTotal ?? 0) : null)
  return (
    <div className="closure-columns">
      <div className="charts">
        <SalesByHourChart query={hours} />
        <MoneyDistributionChart breakdown={breakdown} />
      </div>
      <DashboardCard title="Resumen del día" description="Dinero recogido, ventas y ganancia real del día.">
        {day.error && (
          <div className="mb-3">
            <LoadFailure what="lo pagado en compras" error={day.error} onRetry={day.refetch} />
          </div>
        )}
        <ClosureBreakdownSections b={breakdown} />
      </DashboardCard>
    </div>
  )
}
