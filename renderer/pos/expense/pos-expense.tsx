import { Lock } from "lucide-react"
import { useEffect, useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { PaymentSource } from "../../../common/treasury/payment-sources.ts"
import { getExpensePaymentMethods } from "../../finance/expense-service.ts"
import { submitExpense } from "../../finance/expenses/submit-expense.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import { useFormStore } from "../../shell/forms/form-store.ts"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Textarea } from "../../shell/kit/fields/input.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"

/** An operating cost paid out of the cashier's own register. */
export function usePOSExpense() {
  const form = useFormStore()
  const [cashRegister, setCashRegister] = useState<PaymentSource>()

  // Also at every opening: a till stays open all day, and what is available changes with each sale.
  useEffect(() => {
    if (cashRegister && !form.isOpen) return
    getExpensePaymentMethods().then(
      (sources) => setCashRegister(sources.cash_registers[0]),
      (failure) => console.error("Error al cargar caja registradora:", failure),
    )
  }, [form.isOpen])

  // Its key pressed once more must not wipe what is typed.
  return { ...form, cashRegister, openForm: () => void (form.isOpen || form.openCreate()) }
}

type ExpenseDialog = { form: ReturnType<typeof usePOSExpense> }

export const POSExpenseForm = ({ form }: ExpenseDialog) => (
  <FormDialog
    store={form}
    title="Registrar gasto desde caja"
    description="Resta dinero de la caja por un gasto operativo"
    fades={false}
    className="w-[440px]"
  >
    <ExpenseFields form={form} />
  </FormDialog>
)

function ExpenseFields({ form }: ExpenseDialog) {
  const { cashRegister } = form
  const [typed, setTyped] = useState({ amount: 0, description: "" })
  const change = (fields: Partial<typeof typed>) => {
    setTyped((before) => ({ ...before, ...fields }))
    form.setError(null)
  }

  const register = () =>
    cashRegister
      ? submitExpense(form, cashRegister, typed)
      : form.setError("No se encontró una caja registradora asignada")

  return (
    <DialogForm
      store={form}
      onSubmit={register}
      submitLabel="Registrar gasto"
      busyLabel="Registrando..."
      canSubmit={Boolean(cashRegister)}
    >
      <div className="field">
        <span className="label">Medio de pago</span>
        <div className="recap flex items-center justify-between">
          <p>
            <strong className="block font-semibold text-base">
              {cashRegister?.name ?? "Caja no disponible"}
            </strong>
            {cashRegister && (
              <span className="quiet">Disponible: {formatCurrency(cashRegister.balance)}</span>
            )}
          </p>
          <Lock className="quiet size-4" aria-hidden />
        </div>
      </div>
      {/* Read-only while busy: a disabled field would lose the focus that a refusal needs back. */}
      <Field label="Monto del gasto" required>
        <NumericField
          placeholder="$ 0"
          allowNegative={false}
          readOnly={form.isSaving}
          value={typed.amount || undefined}
          onValueChange={({ floatValue = 0 }) => change({ amount: floatValue })}
        />
      </Field>
      <Field label="Descripción del gasto" required>
        <Textarea
          rows={3}
          placeholder="Ej: Compra de materiales de limpieza"
          readOnly={form.isSaving}
          value={typed.description}
          onChange={(event) => change({ description: event.target.value })}
        />
      </Field>
    </DialogForm>
  )
}
