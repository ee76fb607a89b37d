import { CalendarClock, Plus } from "lucide-react"
import { useState } from "react"
import { formatCount, formatPesos } from "../../../common/formats/numbers.ts"
import type { FixedExpenseView, ListedFixedExpense } from "../../../common/treasury/fixed-expenses.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { useFormStore } from "../../shell/forms/form-store.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { useFocusInRows } from "../../shell/kit/lists/use-focus-in-rows.ts"
import { Skeleton } from "../../shell/kit/skeleton.tsx"
import { useLiveTick } from "../../shell/use-live-tick.ts"
import { type CardActions, FixedExpenseCard } from "./fixed-expense-card.tsx"
import { FixedExpenseForm } from "./fixed-expense-form.tsx"
import { archiveFixedExpense, useFixedExpenses } from "./fixed-expense-service.ts"
import { FixedExpensesSummary } from "./fixed-expenses-summary.tsx"
import { FixedExpensePeriodsModal } from "./periods/periods-modal.tsx"
import { useHighlight } from "./use-highlight.ts"

const TICK_MS = 3000

async function confirmAndArchive({
  id,
  pending_periods_count: pending,
  pending_periods_total: owed,
}: ListedFixedExpense) {
  const { dialog } = bridge()
  const unpaid =
    pending > 0
      ? `Tiene ${formatCount(pending, "corte", "cortes")} sin pagar por ${formatPesos(owed)}: paga antes lo que debas, después ya no podrás. `
      : ""
  const question =
    "Al archivar el gasto fijo se detiene su acumulación y deja de aparecer en esta lista. No se puede deshacer. ¿Continuar?"
  if (!(await dialog.confirm(unpaid + question, "Archivar gasto fijo"))) return
  try {
    await archiveFixedExpense(id)
  } catch (failure) {
    return alertFailure(failure, "No se pudo archivar el gasto fijo", "Error al archivar")
  }
  await dialog.alert("Gasto fijo archivado.", "info", "Listo")
}

export function FixedExpenses() {
  const query = useFixedExpenses()
  const highlighted = useHighlight(query.refetch, !query.error && Boolean(query.data?.length))
  const form = useFormStore()
  const [periodsOf, showPeriods] = useState<FixedExpenseView>()
  const [isArchiving, run] = useRunning()
  const create = () => form.openCreate()

  return (
    <div className="treasury-page">
      <header className="tab-head">
        <div>
          <h2>Gastos fijos</h2>
          <p>Gastos recurrentes del negocio. Mira cuánto pesa cada uno en tiempo real.</p>
        </div>
        <Button onClick={create}>
          <Plus aria-hidden />
          Nuevo gasto fijo
        </Button>
      </header>
      <Loaded
        query={query}
        text="No se pudieron cargar los gastos fijos. Revisa la conexión con el servidor."
        tellsStale
        waiting={<Loading />}
      >
        {(expenses) =>
          expenses.length > 0 ? (
            <LiveCards
              expenses={expenses}
              highlighted={highlighted}
              isArchiving={isArchiving}
              onEdit={form.openEdit}
              onArchive={(expense) => run(() => confirmAndArchive(expense))}
              onShowPeriods={showPeriods}
            />
          ) : (
            <FixedExpensesEmpty onCreate={create} />
          )
        }
      </Loaded>
      <FixedExpenseForm store={form} />
      <FixedExpensePeriodsModal expense={periodsOf} onClose={() => showPeriods(undefined)} />
    </div>
  )
}

/** All that the clock draws again. */
function LiveCards({
  expenses,
  highlighted,
  ...actions
}: CardActions & { expenses: readonly ListedFixedExpense[]; highlighted: number | undefined }) {
  const now = useLiveTick(TICK_MS)
  const keptFocus = useFocusInRows(expenses)
  return (
    <>
      <FixedExpensesSummary expenses={expenses} now={now} />
      <ul className="fixed-expense-cards" aria-label="Gastos fijos" {...keptFocus}>
        {expenses.map((expense) => (
          <FixedExpenseCard
            key={expense.id}
            expense={expense}
            now={now}
            isHighlighted={expense.id === highlighted}
            {...actions}
          />
        ))}
      </ul>
    </>
  )
}

const FixedExpensesEmpty = ({ onCreate }: { onCreate: () => void }) => (
  <ReportEmptyState
    className="panel py-16"
    icon={CalendarClock}
    title="Aún no tienes gastos fijos"
    hint="Registra cuánto te cuesta el negocio mes a mes (arriendo, servicios, salarios) y verás cómo se acumula en tiempo real."
    action={
      <Button variant="outline" onClick={onCreate}>
        Crear primer gasto fijo
      </Button>
    }
  />
)

const Loading = () => (
  <div role="status" aria-label="Cargando gastos fijos" className="grid gap-4">
    <Skeleton className="h-24" />
    <Skeleton className="h-64" />
  </div>
)
