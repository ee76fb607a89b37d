/*
 * Lets the cashier add one part of a split payment, or send what remains to credit. The split sets
 * which methods are possible and how much each may take; the form keeps only the choices and the
 * typed amount, and derives the rest at each render. An added part goes to the caller, whose new
 * split then brings a new proposal. Focus follows that proposal, so a payment can be entered by
 * keyboard alone.
 */
import { Plus } from "lucide-react"
import { type KeyboardEvent, useEffect, useRef, useState } from "react"
import { formatNumber, formatPesos } from "../../../common/formats/numbers.ts"
import type { PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { BankSelect, PaymentAmountInput, PaymentMethodCards } from "../../finance/payment/payment-fields.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { focusField, keepFocus } from "../../shell/kit/keyboard/focus.ts"
import { KeyHints } from "../../shell/kit/keyboard/key-hints.tsx"
import { type CheckoutTender, excessOver } from "../checkout/checkout-request.ts"
import { capOf, nextTender, type Split } from "./split.ts"

type Method = CheckoutTender["payment_method"] | "CREDIT"

const STEPS: Record<string, number> = { ArrowRight: 1, ArrowLeft: -1 }

export function AddTenderForm({
  split,
  onAdd,
  onCredit,
}: {
  split: Split
  onAdd(tender: CheckoutTender): void
  onCredit(): void
}) {
  const { remaining, availableBanks, allowsCredit, canUseCredit } = split
  const usable: Record<Method, boolean> = {
    CASH: split.canAddCash,
    TRANSFER: split.canAddTransfer,
    CREDIT: canUseCredit,
    ADVANCE: split.canAddAdvance,
  }
  // Being listed is not being usable: cash and transfer stay visible but disabled, and credit
  // shows as soon as it is allowed, so that the hint about the missing customer makes sense. An
  // advance is listed only when it can be used.
  const offered = { CASH: true, TRANSFER: true, CREDIT: allowsCredit, ADVANCE: usable.ADVANCE }
  const listed = (["CASH", "TRANSFER", "CREDIT", "ADVANCE"] as const).filter((each) => offered[each])
  const choices = listed.filter((each) => usable[each])

  // Each choice holds while it can; otherwise the form proposes the first that is left.
  const [chosenMethod, setMethod] = useState<Method>("CASH")
  // The chosen method itself is not overwritten, so it returns once it is usable again. With no
  // choice left this falls to credit, which hides the amount field.
  const method = usable[chosenMethod] ? chosenMethod : (choices[0] ?? "CREDIT")
  const [chosenBank, setBank] = useState<PosPaymentBank>()
  // Looked up by id, so the bank comes from the current list even if its objects were replaced;
  // one that has gone gives way to the first.
  const bank = availableBanks.find(({ id }) => id === chosenBank?.id) ?? availableBanks[0]
  const proposal = method === "CREDIT" ? remaining : capOf(split, method)
  const step = `${method} ${proposal}`
  // What was typed stays when another method is chosen, until a part is added or taken away.
  const [typed, setTyped] = useState<{ method: Method; remaining: number; amount: number }>()
  // With 50,000 remaining, 20,000 typed for cash also stands for a transfer. A cleared field,
  // amount 0, stays only with its own method, so another one proposes its full amount. Once a part
  // changes `remaining`, the typed amount no longer counts.
  const stays = typed?.remaining === remaining && (typed.amount > 0 || typed.method === method)
  // Cash may exceed what is owed, as the rest is handed back. Typing 80,000 in cash and moving to
  // a transfer capped at 50,000 gives 50,000; moving back gives 80,000 again, since `typed` is not
  // changed.
  const most = method === "CASH" ? Number.POSITIVE_INFINITY : proposal
  const amount = stays ? Math.min(typed.amount, most) : proposal

  const form = useRef<HTMLFieldSetElement>(null)
  const bankField = useRef<HTMLButtonElement>(null)
  const amountField = useRef<HTMLInputElement>(null)
  // Never the credit button: one Enter too many must not leave a debt.
  const focusStep = () => focusField(bankField.current ?? amountField.current ?? form.current)
  // Runs again when the method or its proposal changes. The microtask sets the focus after the
  // other effects of the same pass.
  useEffect(() => queueMicrotask(focusStep), [step])

  const add = () => {
    // Enter reaches this even while the button is disabled, so the amount is checked here too.
    if (method === "CREDIT" || amount <= 0) return
    setTyped(undefined)
    onAdd(nextTender(split, method, amount, bank))
  }

  const handleKeyDown = (event: KeyboardEvent) => {
    const target = event.target as Element
    const move = STEPS[event.key]
    // Inside the bank's open list the arrows belong to that list.
    if (move && choices.length > 0 && !target.closest('[role="listbox"]')) {
      event.preventDefault()
      // Steps through the usable methods only and wraps round. With three, right from the last
      // gives 3 % 3 = 0; left from the first gives -1, which `at` reads as the last.
      setMethod(choices.at((choices.indexOf(method) + move) % choices.length)!)
    } else if (event.key === "Enter" && target === amountField.current) {
      event.preventDefault()
      add()
    }
  }

  // Only cash leaves change, as the other methods are held to their proposal.
  const change = method === "CASH" ? excessOver(amount, remaining) : 0
  return (
    <fieldset
      ref={form}
      tabIndex={-1}
      className="add-tender"
      aria-label="Agregar método de pago"
      onKeyDown={handleKeyDown}
    >
      <div className="field">
        <div className="flex items-center justify-between">
          <h3 className="till-heading">Agregar método de pago</h3>
          <KeyHints hints={{ "← →": "Cambiar método" }} />
        </div>
        <PaymentMethodCards<Method>
          codes={listed}
          chosen={usable[method] ? method : undefined}
          isDisabled={(code) => !usable[code]}
          onChoose={setMethod}
          onStay={focusStep}
        />
        {allowsCredit && !canUseCredit && (
          <span className="hint">El crédito requiere un cliente asignado a la factura.</span>
        )}
        {choices.length === 0 && (
          <span className="hint">Quita un abono para cobrar el resto con ese mismo método.</span>
        )}
      </div>
      {method === "CREDIT" ? (
        allowsCredit && (
          <Button size="lg" disabled={!canUseCredit} onClick={onCredit}>
            Enviar {formatPesos(remaining)} a crédito y finalizar
          </Button>
        )
      ) : (
        <div className="flex items-end gap-2">
          {method === "TRANSFER" && (
            <Field label="Banco de destino" className="flex-1">
              <BankSelect
                ref={bankField}
                banks={availableBanks}
                value={bank}
                onChange={setBank}
                onPicked={() => focusField(amountField.current)}
              />
            </Field>
          )}
          <Field label="Monto" className="flex-1">
            <PaymentAmountInput
              ref={amountField}
              value={amount}
              owed={proposal}
              placeholder={formatNumber(proposal)}
              onChange={(next) => setTyped({ method, remaining, amount: Math.min(next, most) })}
            />
          </Field>
          <Button size="lg" tabIndex={-1} disabled={amount <= 0} onMouseDown={keepFocus} onClick={add}>
            <Plus aria-hidden />
            Agregar
          </Button>
        </div>
      )}
      <div role="status" className="contents">
        {change > 0 && (
          <p className="is-good flex justify-between font-semibold">
            Vuelto al cliente <span className="money">{formatPesos(change)}</span>
          </p>
        )}
      </div>
    </fieldset>
  )
}
