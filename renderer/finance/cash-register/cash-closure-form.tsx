import { Check, Plus } from "lucide-react"
import { type SubmitEvent, useRef, useState } from "react"
import { addMoney } from "../../../common/amounts.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { REGISTER_CHANGED, type TransferDestination } from "../../../common/treasury/cash-close.ts"
import { useFormStore } from "../../shell/forms/form-store.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { isCloudService } from "../../shell/http/base-url.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"
import { Switch } from "../../shell/kit/fields/switch.tsx"
import { focusField } from "../../shell/kit/keyboard/focus.ts"
import { DialogClose, DialogFooter } from "../../shell/kit/layers/dialog.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { AccountForm } from "../accounts/account-form.tsx"
import type { Account } from "../accounts/account-kinds.ts"
import { DestinationSelect } from "../sources/destination-select.tsx"
import {
  availableToMove,
  buildConfirmMessage,
  buildLines,
  planClosure,
  type RegisterFigures,
  takingsOf,
} from "./cash-closure-plan.ts"
import {
  ChangeQuestion,
  DifferencePanel,
  LowBaseQuestion,
  MovementsPreview,
} from "./cash-closure-preview.tsx"
import { useDrawerChangeStore, useKeepsChange } from "./drawer-change.tsx"
import { type CashClosure, useCountedBase, useTransferDestinations } from "./use-cash-closure.ts"

const DESTINATION_GROUPS = [
  ["users", "Cajas de usuarios"],
  ["wallets", "Billeteras"],
  ["banks", "Bancos"],
] as const

/** A new shop has one register, and nothing beside it. */
const NOWHERE = "Aún no hay a dónde llevar el efectivo: crea una billetera en Tesorería → Billeteras."

/** Cash that somebody takes home is in no bank, though a bank may be all that is offered. */
const CASH_AT_HOME = "Plata en la casa"

/** With a base, everything is counted, and the base stays. Without one the drawer's change is nobody's business. */
const COUNTING = {
  all: {
    purpose: "Cuenta el efectivo real y ajusta diferencias. La caja quedará exactamente en el fondo fijo.",
    label: "Efectivo real contado",
    hint: "Cuenta todo el efectivo de la caja. La diferencia contra el sistema se ajustará automáticamente.",
    missing: "Escribe cuánto contaste",
  },
  takings: {
    purpose: "Cuenta lo que entregas y lo que dejas, y ajusta diferencias.",
    label: "Efectivo que entregas",
    hint: "Sin el sencillo que dejas para mañana.",
    missing: "Escribe cuánto entregas",
  },
}

/** Its fields start from the register as it stands at first; a later balance changes the plan, never what was typed. */
export function CashClosureForm({
  register,
  closure,
  isOwn,
}: {
  register: RegisterFigures
  closure: CashClosure
  isOwn: boolean
}) {
  const keepsChange = useKeepsChange() && isOwn
  // An employee's register is closed where its base is set.
  const maySetBase = keepsChange || !isOwn
  const countedBase = useCountedBase()
  const [reconcile, setReconcile] = useState(false)
  // Empty at first: who finds the system's own figure there copies it, and counts nothing. `seen` is the register that
  // the count belongs to.
  const [{ typed, seen }, setCounted] = useState<{ typed?: number; seen: RegisterFigures }>({
    seen: register,
  })
  const hasBase = register.baseAmount > 0
  // The cloud service books no difference of a drawer that keeps some of what was counted.
  const mayKeep = !(hasBase || isCloudService())
  const [typedKept, setKept] = useState<number>()
  const kept = mayKeep ? typedKept : undefined
  // Once the drawer has a base, all of it is counted together.
  const counted = hasBase && typed !== undefined && typedKept ? addMoney(typed, typedKept) : typed
  const count = (counted: number | undefined) => {
    setCounted({ typed: counted, seen: register })
    if (hasBase) setKept(undefined)
  }
  const keptField = useRef<HTMLInputElement>(null)
  /** The overage or shortage that somebody has said to be one. */
  const [confirmedDifference, confirmDifference] = useState<number>()
  const [toTransfer, setToTransfer] = useState<number | undefined>(availableToMove(register))
  const [destination, setDestination] = useState<TransferDestination>()
  const [wasTried, setTried] = useState(false)
  const destinations = useTransferDestinations()
  const { canAccessWallets } = usePermissions()
  const newWallet = useFormStore<Account>()
  const hasNoWallet = destinations.data?.destinations.wallets.length === 0
  const isNowhere =
    destinations.data && Object.values(destinations.data.destinations).every((list) => list.length === 0)
  const missing = isNowhere && !canAccessWallets ? NOWHERE : "Selecciona un destino para la transferencia"

  const counting = hasBase ? COUNTING.all : COUNTING.takings
  const plan = planClosure(register, {
    reconcile,
    countedAmount: counted,
    keptAmount: kept,
    amountToTransfer: toTransfer ?? 0,
  })
  // Change that was put into the drawer meanwhile was counted already.
  const isOutdated =
    reconcile &&
    counted !== undefined &&
    seen.balance !== register.balance &&
    takingsOf(seen) !== takingsOf(register)
  const isDoubtful = plan.mayBeChange && plan.difference !== confirmedDifference
  // Of an outdated count nobody can say what is too much in it.
  const asksForChange = isDoubtful && !isOutdated
  const missingStep = plan.isUncounted
    ? counting.missing
    : isDoubtful
      ? asksForChange
        ? "Responde la pregunta"
        : "Escribe de nuevo lo contado"
      : plan.nothingToDo && "No hay dinero que mover"
  const resolveChange = () => {
    if (hasBase) count(addMoney(counted ?? 0, register.baseAmount))
    else if (plan.difference < 0 && mayKeep) focusField(keptField.current)
    else if (plan.difference < 0) {
      // What was counted leaves, and the change stays as the balance.
      setToTransfer(counted)
      setReconcile(false)
    } else if (keepsChange) useDrawerChangeStore.getState().openFor({ amount: kept || plan.difference })
    // What stays was never in the books. More than that is in what she hands over, and asked about next.
    else if (kept) setKept(Math.max(addMoney(kept, -plan.difference), 0) || undefined)
    else count(Math.max(register.balance, 0))
  }
  const disabled = closure.isPending
  const amountField = { decimalScale: 2, placeholder: "$ 0", disabled }

  const submit = (event: SubmitEvent) => {
    event.preventDefault()
    setTried(true)
    if (!destination || !plan.canConfirm || isDoubtful || disabled) return
    const move = {
      amount_to_transfer: plan.effectiveMove,
      destinationType: destination.type,
      destinationId: destination.id,
    }
    closure.mutate({
      register,
      question: buildConfirmMessage(plan, destination.name),
      destinationName: destination.name,
      body:
        reconcile && !kept
          ? { reconcile, counted_amount: counted!, ...move }
          : { reconcile: false, ...move, ...(reconcile && { kept_amount: kept }) },
    })
  }

  return (
    <>
      <form onSubmit={submit}>
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is a native checkbox */}
        <label className="choice card items-center">
          <span className="flex-1">
            <strong>Conciliar caja</strong>
            <small>{counting.purpose}</small>
          </span>
          <Switch checked={reconcile} onCheckedChange={setReconcile} disabled={disabled} />
        </label>
        <div className="grid grid-cols-2 items-start gap-3">
          <div className="grid gap-1">
            <DestinationSelect
              value={destination}
              onChange={setDestination}
              label="Destino de la transferencia"
              groups={DESTINATION_GROUPS.map(([list, label]) => ({
                label,
                members: destinations.data?.destinations[list],
              }))}
              disabled={disabled}
              hint={
                canAccessWallets
                  ? hasNoWallet && `¿Te llevas el efectivo? Crea una billetera, como «${CASH_AT_HOME}».`
                  : isNowhere && NOWHERE
              }
              error={
                wasTried && !destination
                  ? missing
                  : destinations.error
                    ? failureText(destinations.error, "No se pudieron cargar los destinos.")
                    : undefined
              }
            />
            {canAccessWallets && (
              <Button
                variant={hasNoWallet ? "outline" : "ghost"}
                size="sm"
                className="justify-self-start"
                disabled={disabled}
                onClick={() =>
                  newWallet.openCreate(
                    ({ id, name, balance }) => setDestination({ type: "wallet", id, name, balance }),
                    hasNoWallet ? CASH_AT_HOME : undefined,
                  )
                }
              >
                <Plus aria-hidden />
                Nueva billetera
              </Button>
            )}
          </div>
          {reconcile ? (
            <div key="counted" className="grid gap-3">
              <Field label={counting.label} hint={!mayKeep && counting.hint}>
                <NumericField
                  {...amountField}
                  aria-invalid={plan.countedBelowBase}
                  value={counted}
                  onValueChange={({ floatValue }) => count(floatValue)}
                />
              </Field>
              {mayKeep && (
                <Field label="Sencillo que dejas en la caja">
                  <NumericField
                    {...amountField}
                    ref={keptField}
                    value={kept}
                    onValueChange={({ floatValue }) => setKept(floatValue)}
                  />
                </Field>
              )}
            </div>
          ) : (
            <Field
              key="moved"
              label="Monto a mover"
              hint="Sin conciliación: solo se mueve este monto al destino."
              error={plan.exceedsBalance && "No puedes mover más del saldo del sistema."}
            >
              <NumericField
                {...amountField}
                value={toTransfer}
                onValueChange={({ floatValue }) => setToTransfer(floatValue)}
              />
            </Field>
          )}
        </div>
        {isOutdated && <Alert variant="warning">{REGISTER_CHANGED}</Alert>}
        {plan.countedBelowBase &&
          !asksForChange &&
          (maySetBase ? (
            <LowBaseQuestion
              counted={counted ?? 0}
              baseAmount={register.baseAmount}
              busy={countedBase.isPending}
              onKeep={() => countedBase.mutate({ register, counted: counted ?? 0 })}
            />
          ) : (
            <Alert variant="destructive">
              El efectivo contado ({formatCurrency(counted ?? 0)}) es menor que el fondo fijo (
              {formatCurrency(register.baseAmount)}). No se puede cerrar la caja; reporta al administrador.
            </Alert>
          ))}
        {reconcile && hasBase && !(plan.isUncounted || asksForChange) && (
          <p className="flex items-center justify-between gap-3">
            <span className="font-medium">
              Monto que se moverá
              <small className="block font-normal text-muted-foreground text-xs">
                Calculado automáticamente: efectivo contado − fondo fijo
              </small>
            </span>
            <b className="money text-xl">{formatCurrency(plan.effectiveMove)}</b>
          </p>
        )}
        {asksForChange ? (
          <ChangeQuestion
            difference={plan.difference}
            baseAmount={register.baseAmount}
            onChange={resolveChange}
            onDifference={() => confirmDifference(plan.difference)}
          />
        ) : (
          plan.difference !== 0 && (
            <DifferencePanel difference={plan.difference} knowsChange={hasBase || Boolean(kept)} />
          )
        )}
        {!(plan.nothingToDo || plan.isUncounted || plan.countedBelowBase || asksForChange) && (
          <MovementsPreview lines={buildLines(plan, destination?.name)} />
        )}
        <DialogFooter>
          {missingStep && <small className="quiet mr-auto self-center text-xs">{missingStep}</small>}
          <DialogClose asChild>
            <Button variant="outline" disabled={disabled}>
              Cancelar
            </Button>
          </DialogClose>
          <Button type="submit" busy={disabled} disabled={!plan.canConfirm || isDoubtful}>
            <Check aria-hidden />
            Confirmar cierre
          </Button>
        </DialogFooter>
      </form>
      <AccountForm kind="wallet" store={newWallet} />
    </>
  )
}
