import { useEffect, useRef, useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { paymentMethodOf } from "../../pos/checkout/payment-methods.ts"
import { Button } from "../../shell/kit/button.tsx"
import { DialogFooter } from "../../shell/kit/dialog.tsx"
import { Field } from "../../shell/kit/field.tsx"
import { NumericField } from "../../shell/kit/numeric-field.tsx"
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "../../shell/kit/select.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { usePaymentBanks } from "../../shell/till-data/till-queries.ts"
import { useRunning } from "../use-running.ts"
import type { Installment } from "./installment-payment.ts"

const METHODS = (["CASH", "TRANSFER"] as const).map((method) => ({ method, ...paymentMethodOf(method) }))

export function InstallmentForm({
  balance,
  hasCredit,
  onPay,
  onCancel,
}: {
  balance: number
  hasCredit: boolean
  onPay: (installment: Installment) => Promise<void>
  onCancel: () => void
}) {
  const [amount, setAmount] = useState(balance)
  const [way, setWay] = useState<Omit<Installment, "amount">>({ method: "CASH", bank: null })
  const [isProcessing, run] = useRunning()
  const { banks } = usePaymentBanks()
  const form = useRef<HTMLFormElement>(null)
  const amountField = useRef<HTMLInputElement>(null)
  const bankList = useRef<HTMLButtonElement>(null)

  const lacksBank = way.method === "TRANSFER" && !way.bank
  const exceeds = amount > balance
  const maySubmit = amount > 0 && !exceeds && !lacksBank && !isProcessing
  const submit = () => maySubmit && run(() => onPay({ ...way, amount }))

  const chooseMethod = (method: Installment["method"]) => {
    setAmount(balance)
    setWay({ method, bank: method === "TRANSFER" ? way.bank : null })
  }
  const focusNextStep = () => {
    if (lacksBank) return bankList.current?.focus()
    amountField.current?.focus()
    amountField.current?.select()
  }
  // At the opening and after each choice, not while typing.
  useEffect(focusNextStep, [way])

  // The keys hold in the whole dialog, wherever a click has left the focus.
  useEffect(() => {
    const dialog = form.current?.closest<HTMLElement>("[role=dialog]")
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== "Tab" && event.key !== "Enter") return
      const isInBankList = (event.target as Element).closest("[role=listbox]")
      const opensBankList = event.key === "Enter" && lacksBank && event.target === bankList.current
      if (isInBankList || opensBankList) return
      event.preventDefault()
      event.stopPropagation()
      if (event.repeat || isProcessing) return
      if (event.key === "Enter") submit()
      else chooseMethod(way.method === "CASH" ? "TRANSFER" : "CASH")
    }
    dialog?.addEventListener("keydown", onKeyDown)
    return () => dialog?.removeEventListener("keydown", onKeyDown)
  })

  return (
    <form
      ref={form}
      className="installment"
      onSubmit={(event) => {
        event.preventDefault()
        submit()
      }}
    >
      <div className="relative">
        <Field label={hasCredit ? "Monto del abono" : "Monto a cobrar"}>
          <NumericField
            ref={amountField}
            className="amount"
            thousandSeparator="."
            decimalScale={2}
            allowNegative={false}
            placeholder="$ 0"
            aria-invalid={exceeds}
            readOnly={isProcessing}
            value={amount || ""}
            onValueChange={({ floatValue = 0 }) => setAmount(floatValue)}
          />
        </Field>
        {amount !== balance && (
          <Button
            variant="link"
            className="absolute top-0 right-0 text-sm"
            onClick={() => chooseMethod(way.method)}
          >
            Usar todo
          </Button>
        )}
        <p className="mt-1.5 flex justify-between text-sm">
          <span className="quiet">
            Saldo pendiente <b className="money font-semibold text-foreground">{formatCurrency(balance)}</b>
          </span>
          {exceeds && (
            <span role="alert" className="is-bad font-medium">
              Excede el saldo
            </span>
          )}
        </p>
      </div>

      <fieldset className="field">
        <legend className="label mb-1.5">Método de pago</legend>
        <div className="pay-ways">
          {METHODS.map(({ method, name, icon: Icon }) => (
            <button
              key={method}
              type="button"
              className="pay-way"
              aria-pressed={method === way.method}
              onClick={() => chooseMethod(method)}
            >
              <Icon aria-hidden />
              <strong>{name}</strong>
            </button>
          ))}
        </div>
      </fieldset>

      {way.method === "TRANSFER" && (
        <Field label="Banco" hint={!banks.length && "No hay bancos disponibles en el punto de venta."}>
          <Select
            value={String(way.bank?.id ?? "")}
            onValueChange={(value) =>
              setWay({ ...way, bank: banks.find(({ id }) => id === Number(value)) ?? way.bank })
            }
          >
            <SelectTrigger ref={bankList} className="lg">
              <SelectValue placeholder="Seleccionar banco…" />
            </SelectTrigger>
            <SelectContent
              onCloseAutoFocus={(event) => {
                event.preventDefault()
                focusNextStep()
              }}
            >
              {banks.map(({ id, name }) => (
                <SelectItem key={id} value={String(id)}>
                  {name}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
        </Field>
      )}

      <DialogFooter>
        <Button variant="outline" size="lg" disabled={isProcessing} onClick={onCancel}>
          Cancelar
        </Button>
        <Button type="submit" variant="success" size="lg" disabled={!maySubmit}>
          {isProcessing && <Spinner />}
          {isProcessing ? "Procesando…" : `${hasCredit ? "Abonar" : "Cobrar"} ${formatCurrency(amount)}`}
        </Button>
      </DialogFooter>
    </form>
  )
}
