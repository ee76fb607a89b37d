/*
 * Lists the expenses of the period with their search and date filter, and lets people void one. A
 * click on a row goes through the table's shared `run` to confirmAndVoid, which asks, sends the
 * request and reports the outcome. The rows are not changed here: the refresh after the request
 * brings the new state, and `is_archived` then turns the row into a voided one.
 */
import type { UseQueryResult } from "@tanstack/react-query"
import { Ban, Receipt } from "lucide-react"
import { formatInBogota } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { ExpenseList, ExpenseRecord } from "../../../common/treasury/expenses.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { voidExpense } from "../expense-service.ts"
import { MoneyList } from "../movements/money-list.tsx"
import { MovementsDateFilter } from "../movements/movements-date-filter.tsx"
import type { MovementsRangeState } from "../movements/movements-range.ts"
import { returnedCashNote } from "../sources/returned-cash.ts"
import { sourceMeta } from "../sources/source-kinds.ts"

/**
 * Asks first, then voids. A No sends nothing; a failure is told in its own box, and the success
 * message is skipped.
 */
async function confirmAndVoid({ id, source_type, source_name }: ExpenseRecord) {
  const { dialog } = bridge()
  const question = "¿Estás seguro de que deseas anular este gasto? Esta acción no se puede deshacer."
  // Only money from a cash register gets the extra note; the leading space separates it from the
  // question.
  const note = source_type === "cash_register" ? ` ${returnedCashNote(source_name)}` : ""
  if (!(await dialog.confirm(question + note, "Anular gasto"))) return
  // `finally` passes a rejection on to the catch below. The refresh is started but not awaited, so
  // the message does not wait for the lists.
  try {
    // Also after a refusal: somebody else may have voided it.
    await voidExpense(id).finally(() => void refresh("money", ["notifications"]))
  } catch (failure) {
    return alertFailure(failure, "Error al anular el gasto", "Error al anular gasto")
  }
  await dialog.alert("El gasto ha sido anulado exitosamente.", "info", "Gasto anulado")
}

export function ExpensesTable({
  query,
  period,
  search,
  onSearchChange,
}: {
  query: UseQueryResult<ExpenseList>
  period: MovementsRangeState
  /**
   * The text as typed, not the delayed one used for the query, so the field follows each key at
   * once.
   */
  search: string
  onSearchChange: (text: string) => void
}) {
  // One flag for the whole table: while an expense is being voided, the buttons of all rows are
  // marked as disabled. That mark alone does not stop a click, so turning away a second run is
  // left to `run`.
  const [isVoiding, run] = useRunning()
  return (
    <section className="panel movements expenses-history">
      <header>
        <div>
          <h2>Historial de gastos</h2>
          <p>Mostrando {period.label}</p>
        </div>
        <div className="toolbar">
          <SearchField value={search} onChange={onSearchChange} placeholder="Buscar por descripción..." />
          <MovementsDateFilter state={period} />
        </div>
      </header>
      <MoneyList
        of="gastos"
        query={query}
        rows={query.data?.expenses ?? []}
        empty={
          <ReportEmptyState
            icon={Receipt}
            title="Sin gastos registrados"
            hint={
              search.trim()
                ? `Ningún gasto del periodo (${period.label.toLowerCase()}) coincide con la búsqueda`
                : `No hay gastos en el periodo seleccionado (${period.label.toLowerCase()})`
            }
          />
        }
      >
        {(expense) => (
          <ExpenseRow
            expense={expense}
            isVoiding={isVoiding}
            onVoid={() => run(() => confirmAndVoid(expense))}
          />
        )}
      </MoneyList>
    </section>
  )
}

/**
 * Draws one expense. A voided one stays in the list with its amount, but struck by its own class
 * and badge and without the button.
 */
function ExpenseRow({
  expense,
  isVoiding,
  onVoid,
}: {
  expense: ExpenseRecord
  isVoiding: boolean
  onVoid: () => void
}) {
  const { description, is_archived: isVoided } = expense
  const { label, icon: Icon } = sourceMeta(expense.source_type)
  // Without a name only the label is left, with no colon after it.
  const source = [label, expense.source_name].filter(Boolean).join(": ")
  // For an expense that still stands the third part is false and is filtered out, so no separator
  // trails behind the person's name.
  const details = [source, expense.created_by, isVoided && "dinero devuelto"].filter(Boolean).join(" · ")
  // The last span keeps its fixed width even without a button, so the figures of voided rows stay
  // in line with the others.
  return (
    <>
      <span className="tile">
        <Icon aria-hidden />
      </span>
      <div className="what">
        <span className="flex min-w-0 items-center gap-2">
          <Cut as="b" className={isVoided ? "voided" : ""} text={description} />
          {isVoided && (
            <Badge tone="bad">
              <Ban aria-hidden />
              Anulado
            </Badge>
          )}
        </span>
        <Cut as="small" text={details} />
      </div>
      <div className="figure">
        <b className={isVoided ? "voided" : "is-bad"}>-{formatCurrency(expense.amount)}</b>
        <small>{formatInBogota(expense.created_at, "D MMM YYYY · h:mm a")}</small>
      </div>
      <span className="w-7 flex-none">
        {/* Not disabled: it would lose the focus, and a "No" would leave the keyboard at the top of the page. */}
        {!isVoided && (
          <IconButton
            icon={Ban}
            label="Anular gasto"
            aria-disabled={isVoiding || undefined}
            onClick={onVoid}
          />
        )}
      </span>
    </>
  )
}
