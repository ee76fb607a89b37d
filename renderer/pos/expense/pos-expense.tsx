import { Lock } from "lucide-react"
import { useEffect, useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { PaymentSource } from "../../../common/treasury/payment-sources.ts"
import { createExpense, getExpensePaymentMethods } from "../../finance/expense-service.ts"
import { bridge } from "../../shell/bridge.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/field.tsx"
import { Textarea } from "../../shell/kit/input.tsx"
import { NumericField } from "../../shell/kit/numeric-field.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { FormDialog } from "../form-dialog.tsx"
import { useDialogForm } from "../use-dialog-form.ts"

/** An operating cost paid out of the cashier's own register. */
export function usePOSExpense() {
  const form = useDialogForm({ amount: 0, description: "" })
  const [cashRegister, setCashRegister] = useState<PaymentSource>()

  // Also at every opening: a till stays open all day, and what is available changes with each sale.
  useEffect(() => {
    if (cashRegister && !form.isOpen) return
    getExpensePaymentMethods().then(
      (sources) => setCashRegister(sources.cash_registers[0]),
      (failure) => console.error("Error al cargar caja registradora:", failure),
    )
  }, [form.isOpen])

  const register = async () => {
    const { amount } = form.formData
    const description = form.formData.description.trim()
    if (!cashRegister) return form.setError("No se encontró una caja registradora asignada")
    if (amount <= 0) return form.setError("El monto debe ser mayor a 0")
    if (!description) return form.setError("La descripción del gasto es obligatoria")
    try {
      await createExpense({ amount, description, source_type: "cash_register", source_id: cashRegister.id })
      refresh("money")
      form.closeForm()
    } catch (failure) {
      const message = failureText(failure, "Error al registrar el gasto")
      form.setError(message)
      bridge().dialog.alert(message, "error", "Error al registrar gasto")
    }
  }

  return { ...form, cashRegister, handleSubmit: () => form.send(register) }
}

export function POSExpenseForm({ form }: { form: ReturnType<typeof usePOSExpense> }) {
  const { cashRegister, formData, isLoading } = form
  return (
    <FormDialog
      title="Registrar gasto desde caja"
      description="Resta dinero de la caja por un gasto operativo"
      form={form}
      submit={
        <Button type="submit" disabled={!cashRegister} aria-disabled={isLoading}>
          {isLoading && <Spinner />}
          {isLoading ? "Registrando..." : "Registrar gasto"}
        </Button>
      }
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
      {/* Read-only while busy: a disabled field or button would lose the focus that a refusal needs back. */}
      <Field label="Monto del gasto" required>
        <NumericField
          placeholder="$ 0"
          allowNegative={false}
          readOnly={isLoading}
          value={formData.amount || undefined}
          onValueChange={({ floatValue = 0 }) => form.handleChangeField("amount", floatValue)}
        />
      </Field>
      <Field label="Descripción del gasto" required>
        <Textarea
          rows={3}
          placeholder="Ej: Compra de materiales de limpieza"
          readOnly={isLoading}
          value={formData.description}
          onChange={(event) => form.handleChangeField("description", event.target.value)}
        />
      </Field>
    </FormDialog>
  )
}
