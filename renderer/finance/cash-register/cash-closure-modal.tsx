import { formatCurrency } from "../../../common/formats/numbers.ts"
import { FreshRead } from "../../shell/forms/fresh-read.tsx"
import { Alert } from "../../shell/kit/alert.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
  startInField,
} from "../../shell/kit/layers/dialog.tsx"
import { Skeleton } from "../../shell/kit/skeleton.tsx"
import { useOutboxStatus } from "../../shell/status/outbox-status.ts"
import { CashClosureForm } from "./cash-closure-form.tsx"
import { availableToMove, type RegisterFigures } from "./cash-closure-plan.ts"
import { useCashClosureStore } from "./cash-closure-store.ts"
import { useCashRegister } from "./cash-register-queries.ts"
import { type CashClosure, useCashClosure } from "./use-cash-closure.ts"

export function CashClosureModal() {
  const { isOpen, target, closeModal } = useCashClosureStore()
  const closure = useCashClosure()
  return (
    <Dialog open={isOpen} onOpenChange={() => closure.isPending || closeModal()}>
      <DialogContent className="w-160" onOpenAutoFocus={startInField}>
        <DialogHeader>
          <DialogTitle>Cierre de Caja{target && ` — ${target.name}`}</DialogTitle>
          <DialogDescription>
            {target
              ? "Cerrando la caja de este empleado. Traslada el efectivo y activa la conciliación para ajustar diferencias contra el conteo físico."
              : "Traslada efectivo a otra caja. Activa la conciliación para ajustar diferencias contra el efectivo real."}
          </DialogDescription>
        </DialogHeader>
        {target ? <Closing register={target} closure={closure} /> : <ClosingOwnRegister closure={closure} />}
      </DialogContent>
    </Dialog>
  )
}

/** Waits for a balance read now: a remembered one would propose a count that books a difference nobody has. */
function ClosingOwnRegister({ closure }: { closure: CashClosure }) {
  const { refetch } = useCashRegister()
  const read = () => refetch({ throwOnError: true })
  return (
    <FreshRead
      read={read}
      text="No se pudo obtener el saldo de caja."
      waiting={<Skeleton className="h-96" />}
    >
      {() => <ClosingAsRead closure={closure} />}
    </FreshRead>
  )
}

/** Asks for the balance itself: what stands around the read may learn of it only after the form has started. */
function ClosingAsRead({ closure }: { closure: CashClosure }) {
  const { register } = useCashRegister()
  return register && <Closing register={register} closure={closure} />
}

function Closing({ register: now, closure }: { register: RegisterFigures; closure: CashClosure }) {
  // Beside its result stands what was confirmed: against the emptied register, the count would be an overage.
  const register = closure.isPending ? closure.variables.register : now
  const available = availableToMove(register)
  const { pendingCash = 0 } = useOutboxStatus() ?? {}
  return (
    <>
      <StatStrip
        ariaLabel="Efectivo de la caja"
        className="[&_dd]:flex-col [&_dd]:gap-0"
        items={[
          { label: "Total en caja", hint: "Lo que dice el sistema", value: formatCurrency(register.balance) },
          {
            label: "Base",
            hint: "Fondo fijo (informativo)",
            value: formatCurrency(register.baseAmount),
            valueClassName: "text-muted-foreground",
          },
          {
            label: "Venta en efectivo",
            hint: "Total menos base",
            value: formatCurrency(available),
            valueClassName: available > 0 ? "is-good" : "text-muted-foreground",
          },
        ]}
      />
      {pendingCash > 0 && (
        <Alert variant="warning">
          Este equipo cobró {formatCurrency(pendingCash)} en efectivo que el servidor todavía no conoce.
          Espera a que se sincronice: si cierras antes, ese dinero se cuenta dos veces.
        </Alert>
      )}
      <CashClosureForm register={register} closure={closure} />
    </>
  )
}
