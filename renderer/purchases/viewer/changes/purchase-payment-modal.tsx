/*
 * Records a payment to the supplier of a purchase, taken from a chosen cash source. The outer
 * dialog works out the open balance and hands it to the form, which suggests it as the amount and
 * refuses anything above it. A successful payment is confirmed in a message and then passed on
 * through purchaseChanged, while a failed one refreshes the data and is explained in an alert.
 */
import { useState } from "react"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { CashSourceSelector } from "../../../finance/sources/cash-source-selector.tsx"
import type { CashSourceRef } from "../../../finance/sources/cash-sources.ts"
import { bridge } from "../../../shell/bridge.ts"
import { alertFailure } from "../../../shell/forms/alert-failure.ts"
import { DialogForm, FormDialog } from "../../../shell/forms/form-dialog.tsx"
import { AmountInput } from "../../../shell/forms/form-fields.tsx"
import type { DialogState } from "../../../shell/forms/form-store.ts"
import { Field } from "../../../shell/kit/fields/field.tsx"
import { Textarea } from "../../../shell/kit/fields/input.tsx"
import { refresh } from "../../../shell/operations/refresh.ts"
import { tableBalanceOf } from "../../purchase-balances.ts"
import { purchaseChanged } from "../../purchase-changed.ts"
import { addPurchasePayment } from "../../purchase-service.ts"

interface PaymentProps {
  store: DialogState
  purchase: PurchaseView
}

/** Pays the supplier, whole or in part. */
export function PurchasePaymentModal({ store, purchase }: PaymentProps) {
  // Also serves as the form's key. If it goes from 120,000 to 70,000, the form is mounted anew
  // with 70,000 as its amount, and the chosen source and notes are cleared.
  const balance = tableBalanceOf(purchase)
  return (
    <FormDialog
      store={store}
      title={`Abonar compra — ${purchase.purchase_number}`}
      description={`Saldo pendiente: ${formatCurrency(balance)}`}
    >
      {/* Whatever else was paid meanwhile makes this another payment. */}
      <PaymentForm key={balance} store={store} purchase={purchase} balance={balance} />
    </FormDialog>
  )
}

function PaymentForm({ store, purchase, balance }: PaymentProps & { balance: number }) {
  const [source, setSource] = useState<CashSourceRef | null>(null)
  // The initial value is read just once per mount. A negative balance is raised to 0, which leaves
  // the form unsubmittable instead of suggesting a negative payment.
  const [amount, setAmount] = useState(Math.max(balance, 0))
  const [notes, setNotes] = useState("")
  const isAbove = amount > balance
  // Paying exactly the balance is allowed. The source has to be set because the request reads its
  // type and id without a further check.
  const canSubmit = amount > 0 && !isAbove && source !== null

  const pay = async () => {
    // Notes made of nothing but spaces are sent as null.
    const payment = { source_type: source!.type, source_id: source!.id, amount, notes: notes.trim() || null }
    try {
      const updated = await addPurchasePayment(purchase, payment)
      // Awaited, so the updated purchase is passed on after the confirmation has been dealt with
      // and not while it is still showing.
      await bridge().dialog.alert("Abono registrado correctamente.", "info", "Abono registrado")
      purchaseChanged(updated, "money")
      return true
    } catch (failure) {
      // Done after a failure too, so that the balance on screen does not rest on what was loaded
      // before the attempt.
      refresh("purchases", "money")
      return alertFailure(failure, "No se pudo registrar el abono")
    }
  }
  // Checked here as well as on the button, because Enter in the notes calls this directly. The
  // store gets an empty error title, since pay catches its failures and reports them itself.
  const submit = () => canSubmit && store.save(pay, "")

  return (
    <DialogForm
      store={store}
      onSubmit={submit}
      submitLabel={`Abonar ${formatCurrency(amount)}`}
      busyLabel="Procesando..."
      submitVariant="success"
      canSubmit={canSubmit}
      missing={source === null ? "Elige el medio de pago" : amount <= 0 && "Escribe el monto"}
    >
      <CashSourceSelector
        mode="expense"
        label="Pagar desde"
        required
        placeholder="Seleccionar medio de pago..."
        value={source}
        onChange={setSource}
      />
      <Field label="Monto del abono" required error={isAbove && "El monto excede el saldo pendiente"}>
        <AmountInput
          prefix="$ "
          separator=" "
          placeholder="$ 0"
          decimalScale={2}
          value={amount}
          onType={setAmount}
        />
      </Field>
      <Field label="Observaciones (opcional)">
        <Textarea
          rows={2}
          className="resize-none"
          placeholder="Ej. número de comprobante, referencia..."
          value={notes}
          onChange={({ target }) => setNotes(target.value)}
          onKeyDown={(event) => {
            // Shift+Enter keeps its usual meaning and starts a new line in the notes.
            if (event.key !== "Enter" || event.shiftKey) return
            // Without this, the Enter that submits would also add a line break to the text.
            event.preventDefault()
            submit()
          }}
        />
      </Field>
    </DialogForm>
  )
}
