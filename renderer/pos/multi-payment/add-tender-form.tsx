import { Plus } from "lucide-react"
import { type KeyboardEvent, useEffect, useRef, useState } from "react"
import { formatNumber, formatPesos } from "../../../common/formats/numbers.ts"
import type { PosPaymentBank } from "../../../common/treasury/till-data.ts"
import {
  BankSelect,
  excessNote,
  PaymentAmountInput,
  PaymentMethodCards,
} from "../../finance/payment/payment-fields.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { focusField, keepFocus } from "../../shell/kit/keyboard/focus.ts"
import { KeyHints } from "../../shell/kit/keyboard/key-hints.tsx"
import { type CheckoutTender, excessOver } from "../checkout/checkout-request.ts"
import { useMultiPaymentStore } from "./multi-payment-store.ts"
import { capOf, nextTender, type Split } from "./split.ts"

type Method = CheckoutTender["payment_method"] | "CREDIT"

const STEPS: Record<string, number> = { ArrowRight: 1, ArrowLeft: -1 }

export function AddTenderForm({
  split,
  onAdd,
  onCredit,
  onChooseCustomer,
}: {
  split: Split
  onAdd(tender: CheckoutTender): void
  onCredit(): void
  /** Credit needs a customer. */
  onChooseCustomer(onChosen: () => void): void
}) {
  const { remaining, availableBanks, allowsCredit, canUseCredit } = split
  const usable: Record<Method, boolean> = {
    CASH: split.canAddCash,
    TRANSFER: split.canAddTransfer,
    CREDIT: canUseCredit,
    ADVANCE: split.canAddAdvance,
  }
  const offered = { CASH: true, TRANSFER: true, CREDIT: allowsCredit, ADVANCE: usable.ADVANCE }
  const listed = (["CASH", "TRANSFER", "CREDIT", "ADVANCE"] as const).filter((each) => offered[each])
  const choices = listed.filter((each) => usable[each])
  const lacksCustomer = (code: Method) => code === "CREDIT" && !canUseCredit

  // Each choice holds while it can; otherwise the form proposes the first that is left. It begins with what the checkout
  // has just announced: the rest was paid in advance, or is owed. Beside an advance, it is paid now.
  const [chosenMethod, setMethod] = useState<Method>(() => {
    const { isAsOpened, tenders } = useMultiPaymentStore.getState()
    if (!isAsOpened || tenders[0]?.payment_method === "ADVANCE") return "CASH"
    if (split.canAddAdvance && capOf(split, "ADVANCE") === remaining) return "ADVANCE"
    return canUseCredit ? "CREDIT" : "CASH"
  })
  const method = usable[chosenMethod] ? chosenMethod : (choices[0] ?? "CREDIT")
  const [chosenBank, setBank] = useState<PosPaymentBank>()
  // Money that came to another bank would be missing there: only where there is no choice, none has to be made.
  const onlyBank = availableBanks.length === 1 ? availableBanks[0] : undefined
  const bank = availableBanks.find(({ id }) => id === chosenBank?.id) ?? onlyBank
  const lacksBank = method === "TRANSFER" && !bank
  const proposal = method === "CREDIT" ? remaining : capOf(split, method)
  const step = `${method} ${proposal}`
  // What was typed stays when another method is chosen, until a part is added or taken away.
  const [typed, setTyped] = useState<{ step: string; remaining: number; amount: number }>()
  const most = method === "CASH" ? Number.POSITIVE_INFINITY : proposal
  const stays =
    typed?.remaining === remaining && (typed.step === step || (typed.amount > 0 && typed.amount <= most))
  const amount = stays ? typed.amount : proposal

  const form = useRef<HTMLFieldSetElement>(null)
  const bankField = useRef<HTMLButtonElement>(null)
  const amountField = useRef<HTMLInputElement>(null)
  // Never the credit button: one Enter too many must not leave a debt.
  const focusStep = () => focusField(bankField.current ?? amountField.current ?? form.current)
  useEffect(() => queueMicrotask(focusStep), [step])

  const add = () => {
    if (lacksBank) focusField(bankField.current)
    else if (amount > most) focusField(amountField.current)
    else if (method !== "CREDIT" && amount > 0) onAdd(nextTender(split, method, amount, bank))
  }

  const handleKeyDown = (event: KeyboardEvent) => {
    const target = event.target as Element
    const move = STEPS[event.key]
    if (move && choices.length > 0 && !target.closest('[role="listbox"]')) {
      event.preventDefault()
      setMethod(choices.at((choices.indexOf(method) + move) % choices.length)!)
    } else if (event.key === "Enter" && target === amountField.current) {
      event.preventDefault()
      add()
    }
  }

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
          isDisabled={(code) => !usable[code] && !lacksCustomer(code)}
          onChoose={(code) => {
            if (lacksCustomer(code)) onChooseCustomer(() => setMethod(code))
            else setMethod(code)
          }}
          onStay={focusStep}
        />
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
              onChange={(next) => setTyped(next === proposal ? undefined : { step, remaining, amount: next })}
            />
          </Field>
          <Button
            size="lg"
            tabIndex={-1}
            disabled={amount <= 0 || amount > most || lacksBank}
            onMouseDown={keepFocus}
            onClick={add}
          >
            <Plus aria-hidden />
            Agregar
          </Button>
        </div>
      )}
      {method !== "CREDIT" && amount > most && (
        <p role="alert" className="is-bad text-sm">
          {excessNote(amount, most, () => {
            setTyped(undefined)
            focusField(amountField.current)
          })}
        </p>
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
