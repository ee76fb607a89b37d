/*
 * Draws the form that pays the selected periods: the cash source, the amount, a preview of how the
 * amount is shared out, and the buttons. It keeps no payment state of its own, as values, errors
 * and setters all come from the `form` object of the hook, and a submit only calls `onPay`. Each
 * change of source, amount or ticks thus passes through the hook and returns as new allocations
 * and a new error.
 */
import { CircleCheck, CircleDashed } from "lucide-react"
import { useId, useMemo } from "react"
import { addMoney } from "../../../../common/amounts.ts"
import { formatPesos } from "../../../../common/formats/numbers.ts"
import { Alert } from "../../../shell/kit/alert.tsx"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { Field } from "../../../shell/kit/fields/field.tsx"
import { NumericField } from "../../../shell/kit/fields/numeric-field.tsx"
import { LongList } from "../../../shell/kit/lists/long-list.tsx"
import { CashSourceSelector } from "../../sources/cash-source-selector.tsx"
import type { PeriodsPayment } from "./use-periods-payment-form.ts"

const SHARE_HEIGHT = 28

const SOURCES = { cash_register: "Mi caja", bank: "Bancos", wallet: "Billeteras" }

export function PeriodsPaymentForm({
  form,
  isPaying,
  onPay,
  onCancel,
}: {
  form: PeriodsPayment
  isPaying: boolean
  onPay: () => void
  onCancel: () => void
}) {
  // What is wrong with the present input goes before the reason of the last failure. Only
  // `form.error` disables the submit button, so a refused payment can be sent again unchanged.
  const problem = form.error ?? form.refusal
  // An amount of 0 is given to the field as undefined, which leaves it empty with its placeholder.
  // A cleared field reports no `floatValue`, which is stored as 0, and the hook does not accept
  // that as a payment.
  return (
    <form
      noValidate
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault()
        onPay()
      }}
    >
      <div className="grid grid-cols-2 items-start gap-3">
        <CashSourceSelector
          mode="expense"
          groups={SOURCES}
          balanceLabel="Saldo:"
          label="Caja de pago"
          placeholder="Selecciona la caja de pago..."
          value={form.source ?? null}
          onChange={form.setSource}
          disabled={isPaying}
        />
        <Field label="Monto a pagar" hint={`Saldo: ${formatPesos(form.selectedBalance)}`}>
          <NumericField
            className="lg"
            placeholder="$ 0"
            decimalScale={2}
            readOnly={isPaying}
            value={form.amount || undefined}
            onValueChange={({ floatValue = 0 }) => form.setAmount(floatValue)}
          />
        </Field>
      </div>
      {form.allocations.length > 0 && <AllocationPreview allocations={form.allocations} />}
      <footer>
        {problem ? (
          <Alert variant="destructive">{problem}</Alert>
        ) : (
          <small className="quiet mr-auto flex-none text-xs">El pago no se puede anular.</small>
        )}
        <Button variant="outline" disabled={isPaying} onClick={onCancel}>
          Cancelar
        </Button>
        <Button
          type="submit"
          className="min-w-0 flex-initial"
          disabled={Boolean(form.error)}
          aria-disabled={isPaying || undefined}
          // A payment can be over before the second click of a double one.
          onClick={(event) => event.detail > 1 && event.preventDefault()}
        >
          {isPaying ? (
            "Pagando..."
          ) : problem || !form.source ? (
            "Pagar"
          ) : (
            <Cut text={`Pagar desde ${form.source.name}`} />
          )}
        </Button>
      </footer>
    </form>
  )
}

function AllocationPreview({ allocations }: Pick<PeriodsPayment, "allocations">) {
  const headingId = useId()
  // Lifts the period's id to the top of each row for the list. The memo keeps the same array until
  // the allocations change, so a redraw for another reason does not hand the list new rows.
  const rows = useMemo(
    () => allocations.map(({ period, share }) => ({ id: period.id, period, share })),
    [allocations],
  )
  return (
    <div className="money-box allocation">
      <h3 id={headingId}>Así se aplicará el pago (del más antiguo al más nuevo)</h3>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and holds nothing else that the keyboard reaches */}
      <section tabIndex={0} aria-labelledby={headingId}>
        <LongList rows={rows} rowHeight={SHARE_HEIGHT} ariaLabel="Reparto del pago">
          {({ period, share }) => {
            // What the period will still owe. A balance of 100 000 with a share of 40 000 leaves
            // 60 000 and shows as partial; a share of 100 000 leaves 0 and shows as to be paid in
            // full.
            const left = addMoney(period.balance, -share)
            return (
              <>
                {left === 0 ? (
                  <CircleCheck className="is-good" aria-hidden />
                ) : (
                  <CircleDashed className="is-info" aria-hidden />
                )}
                <span className="flex-1">Corte #{period.period_number}</span>
                <Badge tone={left === 0 ? "good" : "info"}>
                  {left === 0 ? "Quedará pagado" : `Parcial · saldo ${formatPesos(left)}`}
                </Badge>
                <b className="money">+{formatPesos(share)}</b>
              </>
            )
          }}
        </LongList>
      </section>
    </div>
  )
}
