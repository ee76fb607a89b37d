/*
 * Shows the periods of an expense in a dialog of the app. The modal is driven by its `expense`
 * prop and closes through `onClose`; the window host keeps an expense of its own, sets it when the
 * separate window hands the view back, and draws the same modal with it.
 */
import { useState } from "react"
import type { FixedExpenseView } from "../../../../common/treasury/fixed-expenses.ts"
import { failureAlert } from "../../../shell/forms/alert-failure.ts"
import { useRunning } from "../../../shell/forms/use-running.ts"
import { Dialog, DialogContent, DialogTitle } from "../../../shell/kit/layers/dialog.tsx"
import { getFixedExpenseById } from "../fixed-expense-service.ts"
import { FixedExpensePeriodsContent } from "./periods-content.tsx"
import { periodsView } from "./periods-view.ts"

/** Open while it has an expense, unless its user prefers the window. */
export function FixedExpensePeriodsModal({
  expense,
  onClose,
}: {
  expense: FixedExpenseView | undefined
  onClose: () => void
}) {
  const { mode, selectMode } = periodsView.useInApp(expense && { expenseId: expense.id }, onClose)
  const [isPaying, runPayment] = useRunning()
  // Stays below the hooks, which have to run on every render, with or without an expense.
  if (!expense || !mode) return null
  // Requests to close are ignored under a payment. The `key` gives another expense a fresh
  // content, so no ticks or typed amount carry over.
  return (
    <Dialog open onOpenChange={() => isPaying || onClose()}>
      <DialogContent hideClose className="periods-dialog">
        <DialogTitle className="sr">Cortes de {expense.name}</DialogTitle>
        <FixedExpensePeriodsContent
          key={expense.id}
          expense={expense}
          currentMode={mode}
          onSelectMode={selectMode}
          isPaying={isPaying}
          runPayment={runPayment}
          onPaid={onClose}
          onClose={onClose}
        />
      </DialogContent>
    </Dialog>
  )
}

/** Shows in this window the periods that their own window hands back. */
export function FixedExpensePeriodsWindowHost() {
  const [expense, setExpense] = useState<FixedExpenseView>()
  // Only the id comes back, so the expense is read again; if that fails, the state keeps what it
  // had.
  periodsView.useReturn(({ expenseId }) =>
    getFixedExpenseById(expenseId).then(setExpense, failureAlert("No se pudo cargar el gasto fijo")),
  )
  return <FixedExpensePeriodsModal expense={expense} onClose={() => setExpense(undefined)} />
}
