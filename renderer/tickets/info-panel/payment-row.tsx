/*
 * Shows one payment of a ticket as a list row and, where allowed, lets the user delete it after a
 * question asked in place. PaymentRow holds the running flag and the inline question, and
 * DeletionControl draws either the bin button or the confirm and cancel pair from them. A
 * confirmed click goes through run to deletePayment, which hands the payment's id to the caller's
 * onDelete. The row never changes the payment itself.
 */
import { Trash2 } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { TicketPaymentView } from "../../../common/sales/ticket-view.ts"
import { paymentMethodOf } from "../../finance/payment/payment-methods.ts"
import { EntryHead } from "../../shell/documents/entry-head.tsx"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { useInlineQuestion } from "../inline-question.ts"
import { formatDate, formatDateTime } from "../ticket-dates.ts"

export type DeletePayment = (paymentId: number) => Promise<void>

const TONES = { CASH: "good", TRANSFER: "info", ADVANCE: "good", CREDIT: "neutral" } as const

export function PaymentRow({
  payment,
  canDelete,
  isOnCredit,
  onDelete,
}: {
  payment: TicketPaymentView
  canDelete: boolean
  /**
   * When true, the hint about where the amount will be due is left out of the question.
   */
  isOnCredit: boolean
  onDelete: DeletePayment
}) {
  const [isDeleting, run] = useRunning()
  const question = useInlineQuestion({ isBusy: isDeleting })
  const { isVoided, voidedAt, bankName, changeAmount } = payment
  // A reversed payment stays in the list but can't be deleted again, whatever canDelete says.
  const isDeletable = canDelete && !isVoided

  // Success resets nothing here: the control goes away once the payment comes back with isVoided
  // set.
  const deletePayment = async () => {
    try {
      await onDelete(payment.id)
    } catch (failure) {
      await alertFailure(failure, "No se pudo eliminar el pago.", "No se pudo eliminar el pago")
      // This comes after the awaited alert. The focus returns to the bin button only when
      // isDeleting clears, because useInlineQuestion moves no focus while busy.
      question.setAsking(false)
    }
  }

  const { name, icon } = paymentMethodOf(payment.paymentMethod)
  // amountPaid is what was handed over, change included: 50 paid with 8 of change shows 50 and
  // "Cambio" 8, while movementsOf counts 42.
  return (
    <li className={joinClasses("ticket-entry", isVoided && "reversed")}>
      <EntryHead
        icon={icon}
        tone={TONES[payment.paymentMethod]}
        title={bankName ? `${name} · ${bankName}` : name}
      >
        <small>
          {formatDateTime(payment.createdAt)}
          {isVoided && <Badge tone="bad">Reversado{voidedAt && ` · ${formatDate(voidedAt)}`}</Badge>}
        </small>
        {isDeletable && question.isAsking && !isOnCredit && (
          <small>Queda por cobrar aquí, no entre los créditos.</small>
        )}
      </EntryHead>
      <span className="text-right">
        <b className="money">{formatCurrency(payment.amountPaid)}</b>
        {!isVoided && changeAmount > 0 && (
          <small className="money">Cambio: {formatCurrency(changeAmount)}</small>
        )}
      </span>
      {isDeletable && (
        <DeletionControl question={question} isDeleting={isDeleting} onConfirm={() => run(deletePayment)} />
      )}
    </li>
  )
}

function DeletionControl({
  question,
  isDeleting,
  onConfirm,
}: {
  question: ReturnType<typeof useInlineQuestion>
  isDeleting: boolean
  onConfirm: () => void
}) {
  if (!question.isAsking) {
    return (
      <IconButton
        ref={question.opener}
        icon={Trash2}
        label="Eliminar pago"
        className="rose"
        onClick={() => question.setAsking(true)}
      />
    )
  }
  // The frame carries the Escape handler and the data-question mark that keepEscapeForQuestions
  // looks for, so it must wrap both buttons.
  return (
    <span className="flex gap-1.5" {...question.frame}>
      <Button
        variant="destructive"
        size="sm"
        aria-label="Confirmar eliminación del pago"
        busy={isDeleting}
        onClick={onConfirm}
      >
        Eliminar
      </Button>
      <Button
        ref={question.wayOut}
        variant="outline"
        size="sm"
        aria-label="Cancelar"
        disabled={isDeleting}
        onClick={() => question.setAsking(false)}
      >
        Cancelar
      </Button>
    </span>
  )
}
