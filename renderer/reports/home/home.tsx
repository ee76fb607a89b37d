/*
 * Lays out the dashboard in two columns and decides which cards appear. The day's summary is read
 * once here and handed to two cards, while the others take no props and find their data
 * themselves. The payables need both cloud mode and access to purchases, and their code is fetched
 * only when the card is first rendered.
 */
import { lazy, Suspense } from "react"
import { capitalize, formatDayText } from "../../../common/formats/date-time.ts"
import { useBusinessToday } from "../../shell/business-clock.ts"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { BranchesSummary } from "./branches-summary.tsx"
import { useTodaySummary } from "./dashboard-service.ts"
import { OverallSummary, PurchasesSummary } from "./day-summaries.tsx"
import { FixedExpensesLive } from "./fixed-expenses-live.tsx"
import { BreakEvenGoal } from "./goal/break-even-goal.tsx"
import { PerformanceChart } from "./performance/performance-chart.tsx"

/** Brings the purchase viewer along, for which the other cards need not wait. */
const Payables = lazy(async () => ({ default: (await import("./payables/payables.tsx")).Payables }))

/** "Viernes, 15 de mayo" */
const todayLabel = (today: string) => capitalize(formatDayText(today, "dddd, D [de] MMMM"))

export function Home() {
  // One reading for both day cards, so that they show figures of the same moment and fail or
  // recover together.
  const today = useTodaySummary()
  const isCloud = useIsCloudMode()
  const { canAccessPurchase } = usePermissions()
  // The boundary around the payables has no fallback: until their code arrives the column simply
  // lacks that card. Without a boundary there, the wait would pass to one further up and could
  // take the other cards along.
  return (
    <div className="home">
      <ReportHeader
        title="Dashboard"
        subtitle={`${todayLabel(useBusinessToday())} · Resumen en tiempo real de tu negocio`}
      />
      <div className="cols">
        <div>
          <BreakEvenGoal />
          <PerformanceChart />
          {isCloud && canAccessPurchase && (
            <Suspense>
              <Payables />
            </Suspense>
          )}
          <FixedExpensesLive />
        </div>
        <div>
          <BranchesSummary />
          <OverallSummary today={today} />
          <PurchasesSummary today={today} />
        </div>
      </div>
    </div>
  )
}
