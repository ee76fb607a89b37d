import { Activity, CalendarClock, Layers, TrendingUp } from "lucide-react"
import { formatCount, formatPesos } from "../../../common/formats/numbers.ts"
import type { FixedExpenseView } from "../../../common/treasury/fixed-expenses.ts"
import { StatCard } from "../../shell/kit/figures/summary.tsx"
import { summarizeFixedExpenses } from "./accrual.ts"
import { formatNextPeriod } from "./time-left.ts"

export function FixedExpensesSummary({
  expenses,
  now,
}: {
  expenses: readonly FixedExpenseView[]
  now: Date
}) {
  const { activeCount, accruedToday, monthlyProjection, nextPeriodEnd } = summarizeFixedExpenses(
    expenses,
    now,
  )
  return (
    <div className="fixed-expenses-summary">
      <StatCard
        title="Acumulado en curso"
        value={formatPesos(accruedToday)}
        description="Total que llevan corriendo los gastos fijos en sus periodos actuales"
        icon={<Activity aria-hidden />}
      />
      <StatCard
        title="Proyección mensual"
        value={formatPesos(monthlyProjection)}
        description="Costo equivalente cada 30 días"
        icon={<TrendingUp aria-hidden />}
      />
      <StatCard
        title="Gastos activos"
        value={activeCount}
        description={formatCount(activeCount, "gasto fijo registrado", "gastos fijos registrados")}
        icon={<Layers aria-hidden />}
      />
      <StatCard
        title="Próximo corte"
        value={formatNextPeriod(nextPeriodEnd, now)}
        description="Cuándo cumple periodo el siguiente gasto"
        icon={<CalendarClock aria-hidden />}
      />
    </div>
  )
}
