/*
 * Fills a separate window with the periods of the expense whose id is among the window's
 * parameters. The expense is loaded first and then given to the same content that the dialog uses.
 * No `onPaid` is passed, so after a payment the content stays and offers what is left.
 */
import { ChildWindow } from "../../../shell/child-window/child-window.tsx"
import { useWindowParameters } from "../../../shell/child-window/window-parameters.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { useRunning } from "../../../shell/forms/use-running.ts"
import { WaitingMessage } from "../../../shell/frame/waiting-message.tsx"
import { useFixedExpenseById } from "../fixed-expense-service.ts"
import { FixedExpensePeriodsContent } from "./periods-content.tsx"
import { periodsView } from "./periods-view.ts"

/** The periods of one fixed expense in a window of their own, which stays after a payment. */
export function FixedExpensePeriodsWindowPage() {
  const query = useFixedExpenseById(useWindowParameters().id("expenseId"))
  // Called before the expense has arrived too, with undefined until then, since a hook cannot wait
  // for the data.
  const selectMode = periodsView.useInWindow(query.data && { expenseId: query.data.id })
  // Held outside `Loaded`, so the payment lock does not depend on what is drawn inside it.
  const [isPaying, runPayment] = useRunning()
  return (
    <ChildWindow>
      <Loaded
        query={query}
        what="el gasto fijo"
        failed={(notice) => <div className="p-6">{notice}</div>}
        waiting={<WaitingMessage>Cargando cortes...</WaitingMessage>}
      >
        {(expense) => (
          <FixedExpensePeriodsContent
            expense={expense}
            currentMode="window"
            onSelectMode={selectMode}
            isPaying={isPaying}
            runPayment={runPayment}
            onClose={() => window.close()}
          />
        )}
      </Loaded>
    </ChildWindow>
  )
}
