/*
 * Asks for the amount and method of a payment towards a ticket's balance and hands both to onPay.
 * The amount lives apart from the method and bank, since each new choice of those moves the focus
 * to the next thing to fill in. One capturing key handler runs the dialog: Tab switches the method
 * and Enter submits. Every way of submitting passes through the same maySubmit check.
 */
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { BankSelect, PaymentMethodCards } from "../../finance/payment/payment-fields.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"
import { focusField, keepFocus } from "../../shell/kit/keyboard/focus.ts"
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "../../shell/kit/layers/dialog.tsx"
import { focusOnOpen, TillDialog } from "../../shell/kit/layers/till-dialog.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { usePaymentBanks } from "../../shell/till-data/till-queries.ts"
import type { Installment } from "./installment-payment.ts"
import type { InstallmentTarget } from "./installment-store.ts"

const METHODS = ["CASH", "TRANSFER"] as const

export function InstallmentForm({
  target: { creditBalance: balance, hasCredit, ticketNumber },
  onPay,
  onClose,
}: {
  target: InstallmentTarget
  onPay: (installment: Installment) => Promise<void>
  onClose: () => void
}) {
  // The balance is only the starting value. InstallmentModal keys the form by creditBalance, so a
  // changed balance mounts a new form instead of leaving an old amount here.
  const [amount, setAmount] = useState(balance)
  // Typing must not replace this object, or the layout effect below would move the focus at each
  // keystroke.
  const [way, setWay] = useState<Omit<Installment, "amount">>({ method: "CASH" })
  const [isProcessing, run] = useRunning()
  const { banks } = usePaymentBanks()
  const amountField = useRef<HTMLInputElement>(null)
  const bankList = useRef<HTMLButtonElement>(null)

  const lacksBank = way.method === "TRANSFER" && !way.bank
  // Paying the exact balance is allowed: with 100 due, 100 passes and 100.01 is refused.
  const exceeds = amount > balance
  // A cleared field counts as 0, so it can't be submitted either.
  const maySubmit = amount > 0 && !exceeds && !lacksBank && !isProcessing
  // The check is repeated here because Enter gets to submit without the button, whose disabled
  // state would not stop it.
  const submit = () => maySubmit && run(() => onPay({ ...way, amount }))

  const chooseMethod = (method: Installment["method"]) => {
    // The keyboard still works during a payment, so Tab must not alter what is being sent.
    if (isProcessing) return
    setAmount(balance)
    // Always a new object, even for the same method, so the focus effect runs. Cash drops the
    // bank, so a later return to transfer starts without one.
    setWay({ method, bank: method === "TRANSFER" ? way.bank : undefined })
  }
  // A transfer with no bank leads to the bank list; anything else leads to the amount.
  const focusNextStep = () => focusField((lacksBank ? bankList : amountField).current)
  // After each choice, not while typing.
  useLayoutEffect(focusNextStep, [way])

  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Tab" && event.key !== "Enter") return
    // Inside the open list, Tab and Enter belong to the list.
    const isInBankList = (event.target as Element).closest("[role=listbox]")
    // Enter on the bank button opens the list only while no bank is chosen; after that it submits.
    const opensBankList = event.key === "Enter" && lacksBank && event.target === bankList.current
    if (isInBankList || opensBankList) return
    // The handler runs in the capture phase, so stopping the event here keeps it from the focused
    // control, and preventing the default stops the browser from moving the focus or clicking a
    // button.
    event.preventDefault()
    event.stopPropagation()
    if (event.key === "Tab") chooseMethod(way.method === "CASH" ? "TRANSFER" : "CASH")
    else submit()
  }

  return (
    <TillDialog
      className="installment w-md"
      onMouseDown={keepFocus}
      onClose={onClose}
      onKeyDownCapture={handleKeyDown}
      onOpenAutoFocus={focusOnOpen(amountField)}
    >
      <DialogHeader>
        <DialogTitle>{hasCredit ? "Abonar a crédito" : "Cobrar saldo"}</DialogTitle>
        <DialogDescription>Ticket {ticketNumber}</DialogDescription>
      </DialogHeader>
      <div className="relative">
        <Field label={hasCredit ? "Monto del abono" : "Monto a cobrar"}>
          <NumericField
            ref={amountField}
            className="amount"
            separator="."
            decimalScale={2}
            placeholder="$ 0"
            aria-invalid={exceeds}
            readOnly={isProcessing}
            value={amount || null}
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
      <div className="field">
        <span className="label">Método de pago</span>
        <PaymentMethodCards
          codes={METHODS}
          chosen={way.method}
          onChoose={chooseMethod}
          onStay={focusNextStep}
        />
      </div>
      {way.method === "TRANSFER" && (
        <Field label="Banco">
          <BankSelect
            ref={bankList}
            banks={banks}
            prompt="Seleccionar banco…"
            value={way.bank}
            onChange={(bank) => bank && setWay({ ...way, bank })}
            onPicked={focusNextStep}
          />
        </Field>
      )}
      <DialogFooter>
        {lacksBank && <small className="quiet mr-auto self-center text-xs">Falta elegir el banco</small>}
        <Button variant="outline" size="lg" disabled={isProcessing} onClick={onClose}>
          Cancelar
        </Button>
        <Button variant="success" size="lg" disabled={!maySubmit} onClick={submit}>
          {isProcessing && <Spinner />}
          {isProcessing ? "Procesando…" : `${hasCredit ? "Abonar" : "Cobrar"} ${formatCurrency(amount)}`}
        </Button>
      </DialogFooter>
    </TillDialog>
  )
}
