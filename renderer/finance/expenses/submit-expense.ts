import { alertFailure } from "../../shell/forms/alert-failure.ts"
import type { DialogState } from "../../shell/forms/form-store.ts"
import { refresh } from "../../shell/operations/refresh.ts"
import { createExpense } from "../expense-service.ts"
import type { CashSourceRef } from "../sources/cash-sources.ts"

const FAILED = "Error al registrar el gasto"

/** What "Registrar gasto" does, on the expenses page and at the till. */
export function submitExpense(
  dialog: DialogState,
  source: CashSourceRef,
  typed: { amount: number; description: string },
) {
  const { amount } = typed
  const description = typed.description.trim()
  if (amount <= 0) return dialog.setError("El monto debe ser mayor a 0")
  if (!description) return dialog.setError("La descripción del gasto es obligatoria")
  return dialog.save(async () => {
    try {
      await createExpense({ amount, description, source_type: source.type, source_id: source.id })
    } catch (failure) {
      alertFailure(failure, FAILED, "Error al registrar gasto")
      throw failure
    } finally {
      // After a failure too: the balance was not the one shown, or only the reply was lost.
      refresh("money")
    }
  }, FAILED)
}
