import { bridge } from "../../../shell/bridge.ts"
import { detachableView } from "../../../shell/child-window/detachable-view.ts"

/** The periods of a fixed expense show in a dialog or in a window of their own. */
export const periodsView = detachableView<{ expenseId: number }>({
  preference: "fixed_expense_periods_view",
  modes: ["modal"],
  openWindow: ({ expenseId }) => bridge().fixedExpensePeriods.openWindow(expenseId),
  switchToInApp: (expense) => bridge().fixedExpensePeriods.switchToInApp(expense),
  onOpenInApp: (listener) => bridge().fixedExpensePeriods.onOpenInApp(listener),
})
