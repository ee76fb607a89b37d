/*
 * Shows the periods of one fixed expense and takes payments against them. The outer component
 * reads the periods and hands them on once the cash sources have data or count as fetched; the
 * inner one then ties the list and the payment form to a single form state. A submit passes `pay`
 * to the host's `runPayment`, and `pay` builds the body, sends it and refreshes "money". The host
 * owns `isPaying`, which locks closing, ticking and the change of view, and by giving or omitting
 * `onPaid` it settles whether the content closes or stays for another payment.
 */
import { CalendarClock, X } from "lucide-react"
import { useState } from "react"
import { formatInBogota } from "../../../../common/formats/date-time.ts"
import { formatPesos } from "../../../../common/formats/numbers.ts"
import type { FixedExpensePeriodView, FixedExpenseView } from "../../../../common/treasury/fixed-expenses.ts"
import { toastFailure } from "../../../shell/forms/alert-failure.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { failureText, mayClose } from "../../../shell/http/api-error.ts"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { IconButton } from "../../../shell/kit/icon-button.tsx"
import { toast } from "../../../shell/kit/layers/alerts.tsx"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { type ViewMode, ViewModeToggle2 } from "../../../shell/kit/sections/view-mode-toggle.tsx"
import { Spinner } from "../../../shell/kit/spinner.tsx"
import { refresh } from "../../../shell/operations/refresh.ts"
import { useCashSources } from "../../sources/cash-sources.ts"
import { payFixedExpensePeriods, useFixedExpensePeriods } from "../fixed-expense-service.ts"
import { PeriodList } from "./period-list.tsx"
import { PeriodsPaymentForm } from "./periods-payment-form.tsx"
import { usePeriodsPaymentForm } from "./use-periods-payment-form.ts"

/**
 * Stands alone while the start date is still ahead. Once that date has passed, PAID_BEFORE is
 * appended to it, which is why that text begins with a space.
 */
const PAID_LATER = "Cada periodo se paga aquí cuando se cumple."
/** Of one that has begun, as rent is mostly paid. */
const PAID_BEFORE =
  " ¿Ya lo pagaste? Con «Editar», pon la fecha de inicio un periodo antes: el corte aparece enseguida."

const PAYMENT_FAILED = "No se pudo registrar el pago"

interface PeriodsProps {
  expense: FixedExpenseView
  /** From `useRunning` of whatever stands around it, which must not close under a payment. */
  isPaying: boolean
  /**
   * Receives the whole of `pay`, so the promise it is given settles only when the refresh after a
   * payment that stays open, or after a failed one, is over.
   */
  runPayment: (work: () => Promise<unknown>) => Promise<void>
  /** Closes it. Without this it stays, for the next payment. */
  onPaid?: () => void
  onClose: () => void
}

export function FixedExpensePeriodsContent({
  currentMode,
  onSelectMode,
  ...props
}: PeriodsProps & { currentMode: ViewMode; onSelectMode: (mode: ViewMode) => void }) {
  const { expense, isPaying, onClose } = props
  const { data, error, refetch } = useFixedExpensePeriods(expense.id)
  // Read here only for its timing: until the sources have data or count as fetched, `Loaded` gets
  // undefined in place of the periods, so the payment form does not appear before them.
  const sources = useCashSources()
  return (
    <div className="periods">
      <header>
        <div className="min-w-0 flex-1">
          <small>Cortes</small>
          <Cut as="h2" text={expense.name} />
          <p>Activo desde {formatInBogota(expense.start_date, "DD MMM YYYY")}</p>
        </div>
        <ViewModeToggle2 value={currentMode} onChange={(mode) => isPaying || onSelectMode(mode)} />
        <IconButton icon={X} label="Cerrar" disabled={isPaying} onClick={onClose} />
      </header>
      <Loaded
        query={{ data: sources.data || sources.isFetched ? data : undefined, error, refetch }}
        what="la lista de cortes"
        tellsStale
        failed={(notice) => <div className="p-6">{notice}</div>}
        waiting={
          <div className="grid h-48 place-items-center">
            <Spinner label="Cargando cortes" />
          </div>
        }
      >
        {(periods) => <PeriodsAndPayment periods={periods} isStale={error !== null} {...props} />}
      </Loaded>
    </div>
  )
}

function PeriodsAndPayment({
  periods,
  isStale,
  expense,
  isPaying,
  runPayment,
  onPaid,
  onClose,
}: PeriodsProps & {
  /**
   * Must be the array of the query itself, not a copy made while drawing: the form hook compares
   * it by identity, and a new array makes it drop the periods that the user has unticked.
   */
  periods: FixedExpensePeriodView[]
  /** They could not be read again since. */
  isStale: boolean
}) {
  // Held here and not inside PeriodsPaymentForm, so that the list and the form share one
  // selection, and so that the state outlives the redraw that a new `key` forces on the form.
  const form = usePeriodsPaymentForm(periods)
  // After a payment the form offers all the rest. Drawn anew it has no focus, so a second Enter does not pay that.
  const [paymentsMade, setPaymentsMade] = useState(0)

  async function pay() {
    // Undefined when no source is chosen or the form has an error; nothing is sent then, and
    // nothing is refreshed.
    const body = form.toBody()
    if (!body) return
    // Takes away the reason of the previous failure, so that it does not stand beside a payment
    // that is under way.
    form.setRefusal(undefined)
    try {
      // The total in the message comes from the reply, not from the typed amount.
      const { paid_total } = await payFixedExpensePeriods(expense.id, body)
      toast.fire({
        icon: "success",
        title: `Pago aplicado: ${formatPesos(paid_total)} desde ${form.source?.name}`,
      })
      // A host with `onPaid` takes the content away, so the refresh is started without waiting and
      // the form is left as it is. Without it the code goes on to prepare the form for the next
      // payment.
      if (onPaid) {
        refresh("money")
        return onPaid()
      }
      // With the typed amount gone, the offer follows the balance again. If 300 000 was owed and
      // 100 000 was typed and paid, the refreshed form offers 200 000; a kept amount would offer
      // 100 000 once more.
      form.forgetAmount()
      setPaymentsMade(paymentsMade + 1)
    } catch (failure) {
      toastFailure(failure, PAYMENT_FAILED)
      // Where `mayClose` is true, the typed amount is dropped and the form keeps no message.
      // Otherwise the amount stays, and the reason is shown beside the submit button. Both ways go
      // on to the refresh below.
      if (mayClose(failure)) form.forgetAmount()
      else form.setRefusal(failureText(failure, PAYMENT_FAILED))
    }
    // The next payment waits for the new balances.
    await refresh("money")
  }

  // The payment form needs a period with a balance, ticked or not, and periods whose last read did
  // not fail. Unticking all of them therefore keeps the form, with its error, while stale periods
  // leave only the close button.
  return (
    <>
      <div className="period-list">
        {periods.length > 0 ? (
          <PeriodList
            periods={periods}
            isSelected={form.isSelected}
            onToggle={(id) => isPaying || form.toggleId(id)}
          />
        ) : (
          <ReportEmptyState
            icon={CalendarClock}
            title="Este gasto aún no tiene cortes generados."
            hint={Date.parse(expense.start_date) > Date.now() ? PAID_LATER : PAID_LATER + PAID_BEFORE}
          />
        )}
      </div>
      {form.hasPayable && !isStale ? (
        <PeriodsPaymentForm
          key={paymentsMade}
          form={form}
          isPaying={isPaying}
          onPay={() => runPayment(pay)}
          onCancel={onClose}
        />
      ) : (
        <footer>
          <Button variant="outline" disabled={isPaying} onClick={onClose}>
            Cerrar
          </Button>
        </footer>
      )}
    </>
  )
}
