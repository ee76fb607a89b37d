import { useId, useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import { createFormStore } from "../../shell/forms/form-store.ts"
import { FreshRead } from "../../shell/forms/fresh-read.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Textarea } from "../../shell/kit/fields/input.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"
import { useWindowKeys } from "../../shell/kit/keyboard/use-window-keys.ts"
import { refresh } from "../../shell/operations/refresh.ts"
import {
  type AdjustmentTarget,
  computeAdjustment,
  DESCRIPTION_MAX,
  proposedBalance,
  readBalance,
  runAdjustment,
} from "./adjustment.ts"

const ADJUSTMENT_FAILED = "No se pudo registrar el ajuste"

export const useCashAdjustmentStore = createFormStore<unknown, AdjustmentTarget>()

/** Corrects a balance to the figure that the user states. It starts from the balance as it is at the opening. */
export function CashAdjustmentModal({ onSuccess }: { onSuccess?: () => void }) {
  const store = useCashAdjustmentStore()
  const target = store.subject
  if (!target) return null
  return (
    <FormDialog
      store={store}
      title={
        target.kind === "cash_register" ? "Ajustar saldo de caja" : `Corrección de caja — ${target.name}`
      }
      description="Indica cuánto debe quedar en la caja y el sistema registra el movimiento."
    >
      <FreshRead what="el saldo actual" read={() => readBalance(target)}>
        {(balance) => <AdjustmentForm target={target} balance={balance} onSuccess={onSuccess} />}
      </FreshRead>
    </FormDialog>
  )
}

function AdjustmentForm({
  target,
  balance,
  onSuccess,
}: {
  target: AdjustmentTarget
  balance: number
  onSuccess?: () => void
}) {
  const store = useCashAdjustmentStore()
  const amountId = useId()
  const [current, setCurrent] = useState(balance)
  const [wanted, setWanted] = useState(proposedBalance(balance))
  const [reason, setReason] = useState("")
  const adjustment = computeAdjustment(current, wanted)
  const isIncome = adjustment.movementType === "INCOME"
  const needsReason = target.kind !== "cash_register"
  const canSubmit = wanted !== undefined && adjustment.hasChange && (!needsReason || reason.trim() !== "")

  async function adjust(wanted: number) {
    try {
      await runAdjustment(target, { current, wanted, reason: reason.trim() })
    } catch (failure) {
      await alertFailure(failure, ADJUSTMENT_FAILED)
      // The balance has fallen, or only the reply was lost: the same difference must not be sent again.
      setCurrent(await readBalance(target).catch(() => current))
      refresh("money")
      return false
    }
    refresh("money")
    await bridge().dialog.alert("Ajuste registrado correctamente.", "info", "Corrección aplicada")
    onSuccess?.()
  }
  const submit = () => canSubmit && store.save(() => adjust(wanted), ADJUSTMENT_FAILED)

  useWindowKeys({ "Ctrl+ENTER": () => void submit() })

  return (
    <DialogForm
      store={store}
      submitLabel={isIncome ? "Registrar ingreso" : "Registrar egreso"}
      submitVariant={isIncome ? "success" : "destructive"}
      canSubmit={canSubmit}
      onSubmit={submit}
    >
      <div className="money-box adjustment">
        <p>
          Saldo actual <b className="money">{formatCurrency(current)}</b>
        </p>
        <NumericField
          id={amountId}
          autoFocus
          className={isIncome ? "large-amount caret-success" : "large-amount caret-destructive"}
          placeholder="$ 0"
          decimalScale={2}
          allowNegative={false}
          readOnly={store.isSaving}
          value={wanted}
          onValueChange={({ floatValue }) => setWanted(floatValue)}
          onFocus={(event) => event.target.select()}
        />
        <label htmlFor={amountId}>Saldo final deseado</label>
        <MovementPreview adjustment={adjustment} />
      </div>
      <div className="relative">
        <Field
          label={needsReason ? "Motivo del ajuste" : "Motivo del ajuste (opcional)"}
          required={needsReason}
        >
          <Textarea
            rows={2}
            maxLength={DESCRIPTION_MAX}
            placeholder="Ej. cuadre con conteo físico, depósito en efectivo no registrado, etc."
            readOnly={store.isSaving}
            value={reason}
            onChange={(event) => setReason(event.target.value)}
          />
        </Field>
        <span className="quiet absolute top-0 right-0 text-xs">
          {reason.length}/{DESCRIPTION_MAX}
        </span>
      </div>
    </DialogForm>
  )
}

function MovementPreview({ adjustment }: { adjustment: ReturnType<typeof computeAdjustment> }) {
  const { hasChange, movementType, amount } = adjustment
  if (!hasChange) return <Badge role="status">Sin cambios en el saldo</Badge>
  const isIncome = movementType === "INCOME"
  return (
    <Badge role="status" tone={isIncome ? "good" : "bad"}>
      {(isIncome ? "Ingreso de +" : "Egreso de −") + formatCurrency(amount)}
    </Badge>
  )
}
