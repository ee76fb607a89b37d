import { useState } from "react"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import type { DialogState } from "../../shell/forms/form-store.ts"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Textarea } from "../../shell/kit/fields/input.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"
import { CashSourceSelector } from "../sources/cash-source-selector.tsx"
import type { CashSourceRef } from "../sources/cash-sources.ts"
import { submitExpense } from "./submit-expense.ts"

export const ExpenseForm = ({ store }: { store: DialogState }) => (
  <FormDialog store={store} title="Registrar gasto" description="Egreso puntual del negocio">
    <ExpenseFields store={store} />
  </FormDialog>
)

function ExpenseFields({ store }: { store: DialogState }) {
  const [values, setValues] = useState({ source: null as CashSourceRef | null, amount: 0, description: "" })
  const change = (fields: Partial<typeof values>) => {
    setValues((before) => ({ ...before, ...fields }))
    store.setError(null)
  }
  const submit = () =>
    values.source
      ? submitExpense(store, values.source, values)
      : store.setError("Selecciona un medio de pago")

  return (
    <DialogForm store={store} onSubmit={submit} submitLabel="Registrar gasto" busyLabel="Registrando…">
      <CashSourceSelector
        mode="expense"
        label="Medio de pago"
        placeholder="Seleccionar medio de pago…"
        required
        value={values.source}
        onChange={(source) => store.isSaving || change({ source })}
      />
      <Field label="Monto del gasto" required>
        <NumericField
          className="large-amount"
          placeholder="$ 0"
          decimalScale={2}
          allowNegative={false}
          readOnly={store.isSaving}
          value={values.amount || undefined}
          onValueChange={({ floatValue = 0 }) => change({ amount: floatValue })}
        />
      </Field>
      <Field label="Descripción del gasto" required>
        <Textarea
          rows={2}
          placeholder="Ej. compra de materiales de limpieza"
          readOnly={store.isSaving}
          value={values.description}
          onChange={(event) => change({ description: event.target.value })}
        />
      </Field>
    </DialogForm>
  )
}
