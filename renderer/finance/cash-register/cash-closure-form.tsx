import { Check } from "lucide-react"
import { type SubmitEvent, useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { REGISTER_CHANGED, type TransferDestination } from "../../../common/treasury/cash-close.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"
import { Switch } from "../../shell/kit/fields/switch.tsx"
import { DialogClose, DialogFooter } from "../../shell/kit/layers/dialog.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { DestinationSelect } from "../sources/destination-select.tsx"
import {
  availableToMove,
  buildConfirmMessage,
  buildLines,
  planClosure,
  type RegisterFigures,
} from "./cash-closure-plan.ts"
import { DifferencePanel, MovementsPreview } from "./cash-closure-preview.tsx"
import { useCashClosureStore } from "./cash-closure-store.ts"
import { type CashClosure, useTransferDestinations } from "./use-cash-closure.ts"

const DESTINATION_GROUPS = [
  ["users", "Cajas de usuarios"],
  ["wallets", "Billeteras"],
  ["banks", "Bancos"],
] as const

const MISSING = "Selecciona un destino para la transferencia"

/** What an owner takes home would be booked into a bank, and a new shop has nothing beside its one register. */
const NO_WALLET = "¿Te llevas el efectivo? Crea antes una billetera en Tesorería → Billeteras."

const COUNTING = "Cuenta físico de la caja. La diferencia contra el sistema se ajustará automáticamente."
/** Change that stays in such a drawer would be booked as an overage at each closing. */
const WITHOUT_BASE = `${COUNTING} Esta caja no tiene fondo fijo: cuenta solo lo que sacas hoy, sin el sencillo que dejas para mañana.`

/** Its fields start from the register as it stands at first; a later balance changes the plan, never what was typed. */
export function CashClosureForm({ register, closure }: { register: RegisterFigures; closure: CashClosure }) {
  const [reconcile, setReconcile] = useState(false)
  // `seen` is the balance that the count belongs to. A debt counts nothing: it stays below any base until somebody counts.
  const [{ counted, seen }, setCounted] = useState<{ counted: number | undefined; seen: number }>({
    counted: register.balance,
    seen: register.balance,
  })
  const [toTransfer, setToTransfer] = useState<number | undefined>(availableToMove(register))
  const [destination, setDestination] = useState<TransferDestination>()
  const [wasTried, setTried] = useState(false)
  const destinations = useTransferDestinations()
  const { isAdmin } = usePermissions()
  const isOwnersDrawer = useCashClosureStore(({ target }) => target === null) && isAdmin
  const advice = isOwnersDrawer && destinations.data?.destinations.wallets.length === 0 && NO_WALLET

  const countedAmount = counted ?? 0
  const amounts = { reconcile, countedAmount, amountToTransfer: toTransfer ?? 0 }
  const plan = planClosure(register, amounts)
  const disabled = closure.isPending
  const amountField = { decimalScale: 2, placeholder: "$ 0", disabled }

  const submit = (event: SubmitEvent) => {
    event.preventDefault()
    setTried(true)
    if (!destination || !plan.canConfirm || disabled) return
    const move = {
      amount_to_transfer: plan.effectiveMove,
      destinationType: destination.type,
      destinationId: destination.id,
    }
    closure.mutate({
      register,
      question: buildConfirmMessage(plan, destination),
      body: reconcile ? { reconcile, counted_amount: countedAmount, ...move } : { reconcile, ...move },
    })
  }

  return (
    <form onSubmit={submit}>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is a native checkbox */}
      <label className="choice card items-center">
        <span className="flex-1">
          <strong>Conciliar caja</strong>
          <small>
            Cuenta el efectivo real y ajusta diferencias. La caja quedará exactamente en el fondo fijo.
          </small>
        </span>
        <Switch checked={reconcile} onCheckedChange={setReconcile} disabled={disabled} />
      </label>
      <div className="grid grid-cols-2 items-start gap-3">
        <DestinationSelect
          value={destination}
          onChange={setDestination}
          label="Destino de la transferencia"
          groups={DESTINATION_GROUPS.map(([list, label]) => ({
            label,
            members: destinations.data?.destinations[list],
          }))}
          disabled={disabled}
          hint={advice}
          error={
            wasTried && !destination
              ? [MISSING, advice].filter(Boolean).join(". ")
              : destinations.error
                ? failureText(destinations.error, "No se pudieron cargar los destinos.")
                : undefined
          }
        />
        {reconcile ? (
          <Field
            key="counted"
            label="Efectivo real contado"
            hint={register.baseAmount > 0 ? COUNTING : WITHOUT_BASE}
          >
            <NumericField
              {...amountField}
              aria-invalid={plan.countedBelowBase}
              value={countedAmount < 0 ? undefined : counted}
              onValueChange={({ floatValue }) => setCounted({ counted: floatValue, seen: register.balance })}
            />
          </Field>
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
      {reconcile && seen !== register.balance && <Alert variant="warning">{REGISTER_CHANGED}</Alert>}
      {plan.countedBelowBase && (
        <Alert variant="destructive">
          El efectivo contado ({formatCurrency(countedAmount)}) es menor que el fondo fijo (
          {formatCurrency(register.baseAmount)}). No se puede cerrar la caja; reporta al administrador.
        </Alert>
      )}
      {reconcile && (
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
      {plan.difference !== 0 && (
        <DifferencePanel difference={plan.difference} hasBase={register.baseAmount > 0} />
      )}
      {!plan.nothingToDo && <MovementsPreview lines={buildLines(plan, destination?.name)} />}
      <DialogFooter>
        {plan.nothingToDo && (
          <small className="quiet mr-auto self-center text-xs">
            {!reconcile && register.balance > 0
              ? "Para mover dinero, escribe el monto"
              : "No hay dinero que mover"}
          </small>
        )}
        <DialogClose asChild>
          <Button variant="outline" disabled={disabled}>
            Cancelar
          </Button>
        </DialogClose>
        <Button type="submit" busy={disabled} disabled={!plan.canConfirm}>
          <Check aria-hidden />
          Confirmar cierre
        </Button>
      </DialogFooter>
    </form>
  )
}
