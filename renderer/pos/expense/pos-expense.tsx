import { Lock } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { ExpenseFields } from "../../finance/expenses/expense-fields.tsx"
import { useCashSources } from "../../finance/sources/cash-sources.ts"
import { FormDialog } from "../../shell/forms/form-dialog.tsx"
import { type DialogState, useFormStore } from "../../shell/forms/form-store.ts"

/** An operating cost paid out of the cashier's own register. */
export function usePOSExpense() {
  const form = useFormStore()
  // Its key pressed once more must not wipe what is typed.
  return { ...form, openForm: () => void (form.isOpen || form.openCreate()) }
}

export const POSExpenseForm = ({ form }: { form: DialogState }) => (
  <FormDialog
    store={form}
    title="Registrar gasto desde caja"
    description="Resta dinero de la caja por un gasto operativo"
    className="w-[440px]"
  >
    <RegisterAndExpense form={form} />
  </FormDialog>
)

function RegisterAndExpense({ form }: { form: DialogState }) {
  const { flatItems, isLoading } = useCashSources()
  const register = flatItems.find(({ type }) => type === "cash_register")
  return (
    <ExpenseFields
      store={form}
      source={register}
      noSource="No se encontró una caja registradora asignada"
      canSubmit={Boolean(register)}
      busyLabel="Registrando..."
      descriptionRows={3}
      descriptionHint="Ej: Compra de materiales de limpieza"
    >
      <div className="field">
        <span className="label">Medio de pago</span>
        <div className="recap flex items-center justify-between">
          <p>
            <strong className="block font-semibold text-base">
              {register?.name ?? (isLoading ? "Cargando caja..." : "Caja no disponible")}
            </strong>
            {register && <span className="quiet">Disponible: {formatCurrency(register.balance)}</span>}
          </p>
          <Lock className="quiet size-4" aria-hidden />
        </div>
      </div>
    </ExpenseFields>
  )
}
