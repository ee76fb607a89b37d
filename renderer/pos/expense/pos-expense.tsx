/*
 * Lets a cashier book an expense against the cash register and confirms it afterwards in the
 * till's bar. The dialog's own state lives in a form store, while the booked expense goes into a
 * small store of this module. The form writes that store on success, and the answer reads it and
 * empties it after a while.
 */
import { Check, Lock } from "lucide-react"
import { useEffect } from "react"
import { create } from "zustand"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { type BookedExpense, ExpenseFields } from "../../finance/expenses/expense-fields.tsx"
import { useCashSources } from "../../finance/sources/cash-sources.ts"
import { FormDialog } from "../../shell/forms/form-dialog.tsx"
import { type DialogState, useFormStore } from "../../shell/forms/form-store.ts"
import { Cut } from "../../shell/kit/cut.tsx"

/** An operating cost paid out of the cashier's own register. */
export function usePOSExpense() {
  const form = useFormStore()
  // Its key pressed once more must not wipe what is typed.
  return { ...form, openForm: () => void (form.isOpen || form.openCreate()) }
}

/**
 * Kept outside the components because the form that writes it is no longer on screen when the
 * answer shows. It holds one expense, so the next one replaces it.
 */
const useBookedExpense = create<{ expense?: BookedExpense }>(() => ({}))

const ANSWER_MS = 15_000

/** The dialog is gone, and the next customer waits: the answer stands in the till's bar, beside what is left. */
export function ExpenseAnswer() {
  const expense = useBookedExpense((store) => store.expense)
  useEffect(() => {
    if (!expense) return
    // A new expense clears the former clock and starts its own: one booked ten seconds after
    // another stands its full fifteen.
    const clock = setTimeout(() => useBookedExpense.setState({ expense: undefined }), ANSWER_MS)
    return () => clearTimeout(clock)
  }, [expense])
  // The element stays in place while empty, because screen readers announce text that changes
  // inside an existing status region.
  return (
    <div role="status" className="answer">
      {expense && (
        <>
          <Check aria-hidden />
          <Cut text={`Gasto registrado: ${formatCurrency(expense.amount)} · ${expense.description}`} />
        </>
      )}
    </div>
  )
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

/**
 * A component of its own, so that the cash sources are asked for only when the dialog renders its
 * content.
 */
function RegisterAndExpense({ form }: { form: DialogState }) {
  const { flatItems, isLoading } = useCashSources()
  // Undefined while the sources hold no register, be it still loading or absent. The form then
  // cannot be submitted, and the text below tells the two cases apart.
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
      onBooked={(expense) => useBookedExpense.setState({ expense })}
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
