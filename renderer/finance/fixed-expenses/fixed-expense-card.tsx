import { ChevronRight, TriangleAlert } from "lucide-react"
import { roundMoney } from "../../../common/amounts.ts"
import { formatInBogota } from "../../../common/formats/date-time.ts"
import { formatCount, formatCurrency, formatPesos } from "../../../common/formats/numbers.ts"
import type { FixedExpenseView, ListedFixedExpense } from "../../../common/treasury/fixed-expenses.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { ProgressBar } from "../../shell/kit/figures/progress-bar.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { computeAccrual, ratePerDay, ratePerHour } from "./accrual.ts"
import { labelForPeriod } from "./period-units.ts"
import { formatRemaining } from "./time-left.ts"

export interface CardActions {
  isArchiving: boolean
  onEdit: (id: number) => void
  onArchive: (expense: ListedFixedExpense) => void
  onShowPeriods: (expense: FixedExpenseView) => void
}

export function FixedExpenseCard({
  expense,
  now,
  isHighlighted,
  isArchiving,
  onEdit,
  onArchive,
  onShowPeriods,
}: CardActions & { expense: ListedFixedExpense; now: Date; isHighlighted: boolean }) {
  const { id, name, description, pending_periods_count: pending } = expense
  const { accruedInCurrentPeriod, currentPeriodProgress, currentPeriodEnd } = computeAccrual(expense, now)
  return (
    <li
      data-fixed-expense-id={id}
      className={joinClasses("panel fixed-expense", isHighlighted && "highlighted")}
    >
      <div className="identity">
        <Cut as="h3" text={name} />
        <dl>
          <Figure label="Monto del periodo" value={formatPesos(expense.amount)} />
        </dl>
        <Badge>{labelForPeriod(expense.period_quantity, expense.period_unit)}</Badge>
        {description && <Cut as="p" text={description} />}
      </div>
      <div className="money-box accrual">
        <dl>
          <Figure label="Acumulado del periodo" value={formatPesos(roundMoney(accruedInCurrentPeriod))} />
          <Figure label="Progreso" value={`${(currentPeriodProgress * 100).toFixed(1)}%`} />
        </dl>
        <ProgressBar value={currentPeriodProgress} ariaLabel="Progreso del periodo" />
        <p>{formatRemaining(currentPeriodEnd, now)} para el próximo corte</p>
      </div>
      {pending > 0 && (
        <button type="button" className="notice due" onClick={() => onShowPeriods(expense)}>
          <TriangleAlert aria-hidden />
          <span>
            <b>{formatCount(pending, "corte pendiente", "cortes pendientes")}</b>
            <small>Ver detalle y pagar</small>
          </span>
          <b className="money">{formatPesos(expense.pending_periods_total)}</b>
          <ChevronRight aria-hidden />
        </button>
      )}
      <dl className="rates">
        <Figure label="Por día" value={formatPesos(roundMoney(ratePerDay(expense, now)))} />
        <Figure label="Por hora" value={formatCurrency(roundMoney(ratePerHour(expense, now)))} />
      </dl>
      <footer>
        <p>Activo desde {formatInBogota(expense.start_date, "DD MMM YYYY")}</p>
        <div>
          <Button variant="ghost" size="sm" onClick={() => onShowPeriods(expense)}>
            Historial
          </Button>
          <Button variant="ghost" size="sm" onClick={() => onEdit(id)}>
            Editar
          </Button>
          <Button
            variant="ghost"
            size="sm"
            aria-disabled={isArchiving || undefined}
            onClick={() => onArchive(expense)}
          >
            Archivar
          </Button>
        </div>
      </footer>
    </li>
  )
}

const Figure = ({ label, value }: { label: string; value: string }) => (
  <div>
    <dt>{label}</dt>
    <dd className="money">{value}</dd>
  </div>
)
