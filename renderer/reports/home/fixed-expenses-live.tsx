/*
 * Shows the fixed expenses that are not archived, each with what it has accrued in the current
 * period and what its pending cuts add up to. The list comes from a query, while the accrued
 * amounts are worked out on the client from that list and a ticking clock, so the figures move
 * without a new request on each tick. Loading and failure are dealt with around the list, and the
 * clock runs only once there is an expense to show.
 */
import { ArrowRight, Wallet } from "lucide-react"
import { useNavigate } from "react-router"
import { addMoney } from "../../../common/amounts.ts"
import { capitalize } from "../../../common/formats/date-time.ts"
import { formatCount, formatPesos } from "../../../common/formats/numbers.ts"
import type { ListedFixedExpense } from "../../../common/treasury/fixed-expenses.ts"
import { accruedInPeriodNumber } from "../../finance/fixed-expenses/accrual.ts"
import { useFixedExpenses } from "../../finance/fixed-expenses/fixed-expense-service.ts"
import { labelForPeriod } from "../../finance/fixed-expenses/period-units.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { Skeleton } from "../../shell/kit/skeleton.tsx"
import { useIsInRail } from "../../shell/navigation/use-navigation.ts"
import { useLiveTick } from "../../shell/use-live-tick.ts"
import { CardSkeleton, DashboardCard } from "../cards/dashboard-card.tsx"

/** What every fixed expense has built up since its last cut, second by second. */
export const FixedExpensesLive = () => (
  <DashboardCard
    title="Gastos fijos"
    description="Acumulado del periodo en tiempo real"
    actions={
      <Badge tone="good">
        <i aria-hidden className="live" />
        En vivo
      </Badge>
    }
  >
    <Loaded
      query={useFixedExpenses()}
      text="No se pudieron cargar los gastos fijos."
      waiting={
        <CardSkeleton title="Gastos fijos">
          <Skeleton className="h-8" />
          <Skeleton className="h-8" />
          <Skeleton className="h-8" />
        </CardSkeleton>
      }
    >
      {(all) => {
        // Archived expenses go before the count is taken, so a list holding nothing but archived
        // ones leads to the empty state and not to a table of zeros.
        const expenses = all.filter(({ is_archived }) => !is_archived)
        return expenses.length > 0 ? <Accruals expenses={expenses} /> : <NoFixedExpenses />
      }}
    </Loaded>
  </DashboardCard>
)

/** All that the clock draws again. */
function Accruals({ expenses }: { expenses: readonly ListedFixedExpense[] }) {
  // The clock is read here and not in the card, so a tick redraws these lines and leaves the query
  // and the card's frame alone.
  const now = useLiveTick(1000)
  // One instant serves the whole list, so the rows and their total describe the same moment. Each
  // amount is computed afresh from the expense and the time; nothing is carried over from the
  // previous tick, so a late tick loses nothing.
  const rows = expenses.map((expense) => ({ ...expense, accrued: accruedInPeriodNumber(expense, now) }))
  // The total adds the unformatted accruals: 1,200 and 800 give 2,000. Pending cuts are summed
  // apart and never enter that total; they come from the loaded list and don't move with the
  // clock. An expense with no cuts shows no due note.
  return (
    <dl className="figure-lines">
      {rows.map(({ id, accrued, pending_periods_count: cuts, ...expense }) => (
        <div key={id} className="line">
          <dt>
            {expense.name}
            <small>
              {capitalize(labelForPeriod(expense.period_quantity, expense.period_unit).toLowerCase())}
            </small>
          </dt>
          <dd className="money">
            {formatPesos(accrued)}
            {cuts > 0 && (
              <small className="is-due">
                {`${formatCount(cuts, "corte", "cortes")} · ${formatPesos(expense.pending_periods_total)}`}
              </small>
            )}
          </dd>
        </div>
      ))}
      <div className="line strong">
        <dt>Total acumulado</dt>
        <dd className="money">{formatPesos(addMoney(...rows.map(({ accrued }) => accrued)))}</dd>
      </div>
      <div className="line sum">
        <dt>Cortes pendientes</dt>
        <dd className="money is-due">
          {formatPesos(addMoney(...expenses.map(({ pending_periods_total }) => pending_periods_total)))}
        </dd>
      </div>
    </dl>
  )
}

/**
 * Also reached when expenses exist but all of them are archived.
 */
function NoFixedExpenses() {
  const navigate = useNavigate()
  // The button leads to the same path that is looked up here, so whoever doesn't have that entry
  // in the navigation gets the hint without a button.
  const isOffered = useIsInRail("/dashboard/expenses")
  return (
    <ReportEmptyState
      icon={Wallet}
      title="Sin gastos fijos"
      hint="Registra arriendo, nómina o servicios para verlos acumularse aquí."
      action={
        isOffered && (
          <Button variant="outline" onClick={() => navigate("/dashboard/expenses")}>
            Crear gasto fijo
            <ArrowRight aria-hidden />
          </Button>
        )
      }
    />
  )
}
