import { Building2, Landmark, Wallet } from "lucide-react"
import { useEffect, useRef, useState } from "react"
import { addMoney } from "../../../common/amounts.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { Waiting } from "../../shell/forms/fresh-read.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import {
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  startOnDialog,
} from "../../shell/kit/layers/dialog.tsx"
import { TillDialog } from "../../shell/kit/layers/till-dialog.tsx"
import { type CorrectionSourceOption as Option, useCorrectionSourceStore } from "./correction-source-store.ts"
import { useCorrectionSources } from "./correction-sources.ts"

const ICONS = { cash_register: Landmark, bank: Building2, wallet: Wallet }

/** Asks where the refund of a sale's edit comes from and where its extra charge goes. */
export function CorrectionSourceModal() {
  const { isOpen, onCancel, close } = useCorrectionSourceStore()
  const sources = useCorrectionSources(isOpen)
  if (!isOpen) return null
  const cancel = () => {
    onCancel?.()
    close()
  }
  return (
    <TillDialog className="w-[600px]" onClose={cancel} onOpenAutoFocus={startOnDialog}>
      <DialogHeader>
        <DialogTitle>Seleccionar Origen/Destino</DialogTitle>
        <DialogDescription>
          Selecciona de dónde sale o a dónde va el dinero de la corrección.
        </DialogDescription>
      </DialogHeader>
      {sources.isLoading ? (
        <Waiting>Cargando cajas...</Waiting>
      ) : (
        <SourceForm sources={sources} onCancel={cancel} />
      )}
    </TillDialog>
  )
}

function SourceForm({
  sources,
  onCancel,
}: {
  sources: ReturnType<typeof useCorrectionSources>
  onCancel(): void
}) {
  const { creditAmount, debitAmount, stillOwed, isExpected, onConfirm, close } = useCorrectionSourceStore()
  const { register, banks, wallets } = sources
  const hasRefund = creditAmount > 0
  const hasCharge = debitAmount > 0
  // What changes hands where both go through one account; below 0 the customer gets it.
  const difference = addMoney(debitAmount, -creditAmount)
  const [refundFrom, setRefundFrom] = useState(
    hasRefund && register && register.balance >= creditAmount ? register : null,
  )
  const [chargeTo, setChargeTo] = useState(hasCharge && register ? register : null)
  const isExchange = hasCharge && refundFrom !== null && refundFrom === chargeTo
  /** For an exchange until both sums go through one account: else another is charged what nobody hands over. */
  const adviseOnPoorDrawer = () => {
    if (!hasRefund || !register || register.balance >= creditAmount || isExchange) return null
    // Only the difference leaves the drawer, if anything does.
    const isCovered = difference >= 0 || addMoney(register.balance, difference) >= 0
    if (chargeTo && (chargeTo !== register || isCovered))
      return adviseOnExchange(difference, `«${chargeTo.name}» también arriba`)
    if (chargeTo && banks.length > 0)
      return `En tu caja no alcanza. ${adviseOnExchange(difference, "el mismo banco arriba y abajo")}`
    return refundFrom ? null : "En tu caja no alcanza: elige de dónde sale la devolución."
  }
  const advice = adviseOnPoorDrawer()
  const isComplete = hasRefund === Boolean(refundFrom) && hasCharge === Boolean(chargeTo)
  const cash = register ? [register] : []

  const form = useRef<HTMLFormElement>(null)
  useEffect(() => {
    if (isExpected) queueMicrotask(() => form.current?.querySelector("input")?.focus())
  }, [isExpected])

  return (
    <form
      ref={form}
      onSubmit={(event) => {
        event.preventDefault()
        onConfirm(refundFrom, chargeTo)
        close()
      }}
    >
      {hasRefund && (
        <Section
          title="Devolución (Nota Crédito)"
          amount={creditAmount}
          tone="is-bad"
          options={[...cash, ...banks, ...wallets]}
          chosen={refundFrom}
          onChoose={setRefundFrom}
        />
      )}
      {advice && <p className="notice due">{advice}</p>}
      {hasRefund && hasCharge && <hr className="border-t" />}
      {hasCharge && (
        <Section
          title="Cobro Adicional (Nota Débito)"
          amount={debitAmount}
          tone="is-good"
          options={[...cash, ...banks]}
          chosen={chargeTo}
          onChoose={setChargeTo}
        />
      )}
      {isExchange && <p className="notice info">{describeExchange(difference)}</p>}
      {stillOwed > 0 && (
        <p className="notice due">
          {difference > 0 ? (
            `No se suma a su deuda: si no lo paga ahora, cancela ${hasRefund ? "la edición y anula esta venta para hacerla de nuevo" : "y regístralo en un pedido nuevo"}.`
          ) : (
            <>
              El cliente sigue debiendo {formatCurrency(stillOwed)} por esta venta
              {isExchange ? "." : ": entrégale la devolución."}
            </>
          )}
        </p>
      )}
      <DialogFooter>
        <Button variant="outline" size="lg" onClick={onCancel}>
          Cancelar
        </Button>
        <Button type="submit" size="lg" disabled={!isComplete}>
          Confirmar y Guardar
        </Button>
      </DialogFooter>
    </form>
  )
}

function adviseOnExchange(difference: number, choice: string) {
  if (difference === 0) return `Si no recibes ni entregas dinero, elige ${choice}.`
  return `Si solo ${difference > 0 ? "cobras" : "entregas"} la diferencia, elige ${choice}.`
}

function describeExchange(difference: number) {
  if (difference === 0) return "Las dos sumas son iguales: no recibas ni entregues dinero."
  const amount = formatCurrency(Math.abs(difference))
  return difference > 0
    ? `El cliente paga solo la diferencia: ${amount}.`
    : `Entrégale al cliente solo la diferencia: ${amount}.`
}

function Section({
  title,
  amount,
  tone,
  options,
  chosen,
  onChoose,
}: {
  title: string
  amount: number
  tone: string
  options: Option[]
  chosen: Option | null
  onChoose(option: Option): void
}) {
  return (
    <fieldset className="choices">
      <legend className="flex w-full items-baseline justify-between">
        {title}
        <b className={`money text-xl ${tone}`}>{formatCurrency(amount)}</b>
      </legend>
      {options.map((option) => (
        <SourceButton
          key={`${option.type} ${option.id}`}
          group={title}
          option={option}
          isSelected={option === chosen}
          onClick={() => onChoose(option)}
        />
      ))}
    </fieldset>
  )
}

function SourceButton({
  group,
  option,
  isSelected,
  onClick,
}: {
  group: string
  option: Option
  isSelected: boolean
  onClick(): void
}) {
  const Icon = ICONS[option.type]
  return (
    <label className="choice card items-center">
      <Icon aria-hidden />
      <span className="min-w-0 flex-1">
        <Cut as="strong" className="block" text={option.name} />
        <small className={option.balance <= 0 ? "text-warning" : undefined}>
          Saldo: {formatCurrency(option.balance)}
        </small>
      </span>
      <input type="radio" className="radio" name={group} checked={isSelected} onChange={onClick} />
    </label>
  )
}
