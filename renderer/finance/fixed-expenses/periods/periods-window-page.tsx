import { ChildWindow } from "../../../shell/child-window/child-window.tsx"
import { useWindowParameters } from "../../../shell/child-window/window-parameters.ts"
import { LoadFailure } from "../../../shell/forms/load-failure.tsx"
import { useRunning } from "../../../shell/forms/use-running.ts"
import { useFixedExpenseById } from "../fixed-expense-service.ts"
import { FixedExpensePeriodsContent } from "./periods-content.tsx"
import { periodsView } from "./periods-view.ts"

/** The periods of one fixed expense in a window of their own, which stays after a payment. */
export function FixedExpensePeriodsWindowPage() {
  const { data: expense, error, refetch } = useFixedExpenseById(useWindowParameters().id("expenseId"))
  const selectMode = periodsView.useInWindow(expense && { expenseId: expense.id })
  const [isPaying, runPayment] = useRunning()
  return (
    <ChildWindow waiting="Cargando cortes...">
      {expense ? (
        <FixedExpensePeriodsContent
          expense={expense}
          currentMode="window"
          onSelectMode={selectMode}
          isPaying={isPaying}
          runPayment={runPayment}
          onClose={() => window.close()}
        />
      ) : (
        error && (
          <div className="p-6">
            <LoadFailure what="el gasto fijo" error={error} onRetry={refetch} />
          </div>
        )
      )}
    </ChildWindow>
  )
}
