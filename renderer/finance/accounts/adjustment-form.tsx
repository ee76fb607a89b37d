/*
 * Corrects a balance by letting the user state the figure it should end at, rather than the
 * movement. `AdjustmentForm` reads the current balance, and `AdjustmentFields` derives from both
 * figures an income or an expense, shown while typing. On submit the balance is read again and, if
 * it is not the one the user saw, the correction must be confirmed before `runAdjustment` books
 * it. The form works in a dialog or in a page; whether the store has a `close` decides which.
 */
import { useQuery } from "@tanstack/react-query"
import { useId, useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { FormButtons } from "../../shell/forms/form-dialog.tsx"
import type { DialogState } from "../../shell/forms/form-store.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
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
  readBalance,
  runAdjustment,
} from "./adjustment.ts"

export const ADJUSTMENT_HINT = "Indica cuánto debe quedar en la caja y el sistema registra el movimiento."

const ADJUSTMENT_FAILED = "No se pudo registrar el ajuste"

interface AdjustmentFormProps {
  target: AdjustmentTarget
  /** Without `close` the form stands in a page. */
  store: Pick<DialogState, "isSaving" | "save"> & Partial<Pick<DialogState, "close">>
}

/** Corrects a balance to the figure that the user states. */
export function AdjustmentForm(props: AdjustmentFormProps) {
  const { target } = props
  // The kind is part of the key because ids of different kinds may coincide. With both times at 0
  // a balance counts as stale at once and is dropped when the form goes, so a later opening does
  // not begin with an old figure.
  const query = useQuery({
    queryKey: ["balance-to-adjust", target.kind, target.id],
    queryFn: () => readBalance(target),
    staleTime: 0,
    gcTime: 0,
    meta: { inSnapshot: false },
  })
  return (
    <Loaded query={query} what="el saldo actual">
      {(balance) => <AdjustmentFields balance={balance} {...props} />}
    </Loaded>
  )
}

/**
 * `balance` may change under an open form when the query reloads. A typed figure then stays,
 * together with the balance it was typed against.
 */
function AdjustmentFields({ target, store, balance }: AdjustmentFormProps & { balance: number }) {
  const amountId = useId()
  // Until somebody types, the field follows the balance: money that comes in meanwhile is nothing to correct. It takes no
  // sign, and must not show a debt as money. `seen` is the balance when it was filled.
  const [typed, setTyped] = useState<{ wanted: number | undefined; seen: number }>()
  // Untouched, a balance of 120000 gives a wanted 120000, and one of -5000 gives an empty field. A
  // field that the user empties is different: `typed` is then set with `wanted` undefined, so it
  // stays empty instead of jumping back to the balance.
  const { wanted, seen } = typed ?? { wanted: balance < 0 ? undefined : balance, seen: balance }
  const [reason, setReason] = useState("")
  // From 100000 to a wanted 80000 this is an EXPENSE of 20000. An undefined `wanted` falls back to
  // the balance, which means no change and the type INCOME, so the form has its income colours
  // until a lower figure is typed.
  const adjustment = computeAdjustment(balance, wanted)
  const isIncome = adjustment.movementType === "INCOME"
  const isInDialog = store.close !== undefined
  const isEmployee = target.kind === "employee"
  const needsReason = target.kind === "bank" || target.kind === "wallet"
  // A reason of spaces alone does not count. For a register, the user's own or an employee's, it
  // may be left out.
  const canSubmit = wanted !== undefined && adjustment.hasChange && (!needsReason || reason.trim() !== "")

  // Resolves to `false` when nothing was booked because the user declined or the balance already
  // fits, to the result of `alertFailure` after an error, and to undefined after a success.
  async function adjust(wanted: number) {
    const { dialog } = bridge()
    try {
      // A till may have sold since the figure was typed or the question put, or the reply to the last try was lost.
      let current = await readBalance(target)
      // For an employee nothing counts as known, so the question is put at least once. For the
      // others it is skipped if the balance is still the one seen.
      let known = isEmployee ? undefined : seen
      // Repeats until the balance read is the one agreed to. Seen 100000 and read 130000, it asks;
      // if another sale makes it 135000 while the question is open, it asks again with that
      // figure.
      while (current !== known) {
        // The balance is already at the wanted figure, for instance because an earlier try was
        // booked after all; going on would book a movement of zero.
        if (!computeAdjustment(current, wanted).hasChange) return false
        const question = `Vas a ajustar el saldo de ${target.name} de ${formatCurrency(current)} a ${formatCurrency(wanted)}. ¿Continuar?`
        if (!(await dialog.confirm(question, "Confirmar ajuste"))) return false
        known = current
        current = await readBalance(target)
      }
      // For a bank or a wallet the amount is the difference from `current`, so this must be the
      // last reading and not `seen`.
      await runAdjustment(target, { current, wanted, reason: reason.trim() })
    } catch (failure) {
      return alertFailure(failure, ADJUSTMENT_FAILED)
    } finally {
      // Runs on each way out, also after a declined question, so the page catches up with whatever
      // the readings found. After an error it does not wait for the failure message, since that
      // promise is returned without being awaited.
      refresh("money")
    }
    // Lets the field follow the balance again, which matters in a page, where the form stays after
    // saving.
    setTyped(undefined)
    await (isEmployee
      ? dialog.alert("Saldo ajustado correctamente", "info", "Ajuste registrado")
      : dialog.alert("Ajuste registrado correctamente.", "info", "Corrección aplicada"))
  }
  // Shared by the form and the key. Ctrl+Enter does not pass through the button, so `canSubmit`
  // has to be tested here too.
  const submit = () => canSubmit && store.save(() => adjust(wanted), ADJUSTMENT_FAILED)

  // In a page the key may be meant for another form.
  useWindowKeys(isInDialog ? { "Ctrl+Enter": () => void submit() } : {})

  return (
    <form
      noValidate
      className="grid gap-4"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault()
        submit()
      }}
    >
      <div className="money-box adjustment">
        <p>
          Saldo actual <b className="money">{formatCurrency(balance)}</b>
        </p>
        <NumericField
          id={amountId}
          autoFocus={isInDialog}
          className={isIncome ? "large-amount caret-success" : "large-amount caret-destructive"}
          placeholder="$ 0"
          decimalScale={2}
          readOnly={store.isSaving}
          value={wanted}
          onValueChange={({ floatValue }) => setTyped({ wanted: floatValue, seen: balance })}
          onFocus={(event) => event.target.select()}
        />
        <label htmlFor={amountId}>Saldo final deseado</label>
        {adjustment.hasChange ? (
          <Badge role="status" tone={isIncome ? "good" : "bad"}>
            {`${isIncome ? "Ingreso" : "Egreso"} de ${formatCurrency(adjustment.amount)}`}
          </Badge>
        ) : (
          <Badge role="status">Sin cambios en el saldo</Badge>
        )}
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
      <footer className={isInDialog ? "dialog-foot" : "flex justify-end"}>
        <FormButtons
          store={store}
          submitLabel={isIncome ? "Registrar ingreso" : "Registrar egreso"}
          submitVariant={isIncome ? "success" : "destructive"}
          canSubmit={canSubmit}
          missing={adjustment.hasChange && needsReason && reason.trim() === "" && "Escribe el motivo"}
        />
      </footer>
    </form>
  )
}
