/*
 * Shows the adjustment form in a dialog for the target with which `useCashAdjustmentStore` was
 * opened, and nothing while there is none.
 */
import { FormDialog } from "../../shell/forms/form-dialog.tsx"
import { createFormStore } from "../../shell/forms/form-store.ts"
import type { AdjustmentTarget } from "./adjustment.ts"
import { ADJUSTMENT_HINT, AdjustmentForm } from "./adjustment-form.tsx"

export const useCashAdjustmentStore = createFormStore<unknown, AdjustmentTarget>()

export function CashAdjustmentModal() {
  const store = useCashAdjustmentStore()
  const target = store.subject
  if (!target) return null
  // The form gets the whole store, whose `close` turns on its dialog behaviour, such as Ctrl+Enter
  // and the focus on the amount.
  return (
    <FormDialog
      store={store}
      title={
        target.kind === "cash_register" ? "Ajustar saldo de caja" : `Corrección de caja — ${target.name}`
      }
      description={ADJUSTMENT_HINT}
    >
      <AdjustmentForm target={target} store={store} />
    </FormDialog>
  )
}
