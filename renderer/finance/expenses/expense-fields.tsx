/*
 * Collects the amount and description of an expense, checks them along with the source that the
 * parent passes in, and books the expense through the dialog's store. A failed check only sets the
 * store's error and sends nothing. A failed request is thrown on to `store.save`, and money data
 * is refreshed whether the request succeeded or not.
 */
import { type ReactNode, useState } from "react"
import type { ExpenseBody } from "../../../common/treasury/expenses.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { DialogForm } from "../../shell/forms/form-dialog.tsx"
import type { DialogState } from "../../shell/forms/form-store.ts"
import { mayClose } from "../../shell/http/api-error.ts"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Textarea } from "../../shell/kit/fields/input.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { createExpense } from "../expense-service.ts"
import type { CashSourceRef } from "../sources/cash-sources.ts"

const FAILED = "Error al registrar el gasto"

export type BookedExpense = Pick<ExpenseBody, "amount" | "description">

/** The form of an expense, in the office and at the till. */
export function ExpenseFields({
  store,
  source,
  noSource,
  canSubmit,
  busyLabel,
  amountClassName,
  descriptionRows,
  descriptionHint,
  adviseOn,
  onBooked,
  children,
}: {
  store: DialogState
  /** What pays. `children` show it, or let people choose it. */
  source: CashSourceRef | undefined
  /** Says that there is none. */
  noSource: string
  /**
   * Passed straight to DialogForm; `submit` makes its own checks regardless of it.
   */
  canSubmit?: boolean
  busyLabel: string
  amountClassName?: string
  descriptionRows: number
  descriptionHint: string
  /** What stands below the description that was typed. */
  adviseOn?: (description: string) => ReactNode
  onBooked?: (expense: BookedExpense) => void
  children: ReactNode
}) {
  const [values, setValues] = useState({ amount: 0, description: "" })
  // Merges into the latest values, so changing one field keeps the other. The last message goes
  // too, as it spoke of the earlier input.
  const change = (fields: Partial<typeof values>) => {
    setValues((before) => ({ ...before, ...fields }))
    store.setError(null)
  }

  const submit = () => {
    const { amount } = values
    // Trimmed before the check, so blanks alone count as no description, and the server and
    // `onBooked` get the same text.
    const description = values.description.trim()
    // One message at a time: the source comes first, then the amount, then the description.
    if (!source) return store.setError(noSource)
    // An emptied field arrives here as well, since `change` stores 0 when there is no floatValue.
    if (amount <= 0) return store.setError("El monto debe ser mayor a 0")
    if (!description) return store.setError("La descripción del gasto es obligatoria")
    return store.save(async () => {
      try {
        await createExpense({ amount, description, source_type: source.type, source_id: source.id })
        // Reached only after the server took the expense, so the caller never hears of one that
        // was refused.
        onBooked?.({ amount, description })
      } catch (failure) {
        // Where `mayClose` accepts the failure no box is opened here; the store still learns of it
        // through the throw below.
        if (!mayClose(failure)) alertFailure(failure, FAILED, "Error al registrar gasto")
        // Without this the save would end like a successful one.
        throw failure
      } finally {
        // After a failure too: the balance was not the one shown.
        refresh("money")
      }
    }, FAILED)
  }

  return (
    <DialogForm
      store={store}
      onSubmit={submit}
      submitLabel="Registrar gasto"
      busyLabel={busyLabel}
      canSubmit={canSubmit}
    >
      {children}
      {/* Read-only while busy: a disabled field would lose the focus that a refusal needs back. */}
      <Field label="Monto del gasto" required>
        <NumericField
          className={amountClassName}
          placeholder="$ 0"
          decimalScale={2}
          readOnly={store.isSaving}
          value={values.amount || undefined}
          onValueChange={({ floatValue = 0 }) => change({ amount: floatValue })}
        />
      </Field>
      <Field label="Descripción del gasto" required>
        <Textarea
          rows={descriptionRows}
          placeholder={descriptionHint}
          readOnly={store.isSaving}
          value={values.description}
          onChange={(event) => change({ description: event.target.value })}
        />
      </Field>
      {adviseOn?.(values.description)}
    </DialogForm>
  )
}
