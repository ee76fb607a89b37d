/*
 * Shows the dialog for a one-off expense whose source of payment is chosen by hand. The choice is
 * kept above ExpenseFields, which needs it to submit, while the selector that changes it is drawn
 * inside ExpenseFields as its children.
 */
import { useState } from "react"
import { FormDialog } from "../../shell/forms/form-dialog.tsx"
import type { DialogState } from "../../shell/forms/form-store.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { FixedExpenseHint } from "../fixed-expenses/fixed-expense-hint.tsx"
import { CashSourceSelector } from "../sources/cash-source-selector.tsx"
import type { CashSourceRef } from "../sources/cash-sources.ts"
import { ExpenseFields } from "./expense-fields.tsx"

export const ExpenseForm = ({ store }: { store: DialogState }) => (
  <FormDialog store={store} title="Registrar gasto" description="Egreso puntual del negocio">
    <SourceAndExpense store={store} />
  </FormDialog>
)

/**
 * Holds the source inside FormDialog, so the choice lives as long as the dialog's content stays
 * mounted.
 */
function SourceAndExpense({ store }: { store: DialogState }) {
  const [source, setSource] = useState<CashSourceRef>()
  // Without this right `adviseOn` returns false, which React draws as nothing.
  const { canAccessFixedExpenses } = usePermissions()
  const choose = (chosen: CashSourceRef) => {
    // The request under way already carries the earlier source; a change now would show one that
    // is not being charged.
    if (store.isSaving) return
    setSource(chosen)
    store.setError(null)
  }
  return (
    <ExpenseFields
      store={store}
      source={source}
      noSource="Selecciona un medio de pago"
      busyLabel="Registrando…"
      amountClassName="large-amount"
      descriptionRows={2}
      descriptionHint="Ej. compra de materiales de limpieza"
      adviseOn={(description) =>
        canAccessFixedExpenses && <FixedExpenseHint description={description} onLeave={store.close} />
      }
    >
      <CashSourceSelector
        mode="expense"
        label="Medio de pago"
        placeholder="Seleccionar medio de pago…"
        required
        value={source ?? null}
        onChange={choose}
      />
    </ExpenseFields>
  )
}
