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
import { useOperationKeys } from "../../shell/operations/operation-keys.ts"
import { useInlineQuestion } from "../inline-question.ts"
import { formatDate, formatDateTime } from "../ticket-dates.ts"

/** Answers whether the payment was reversed. */
export type DeletePayment = (paymentId: number, operationId: string) => Promise<boolean>

const TONES = { CASH: "good", TRANSFER: "info", ADVANCE: "good", CREDIT: "neutral" } as const

export function PaymentRow({
  payment,
  canDelete,
  onDelete,
}: {
  payment: TicketPaymentView
  canDelete: boolean
  onDelete: DeletePayment
}) {
  const { isVoided, voidedAt, bankName, changeAmount } = payment
  const { name, icon } = paymentMethodOf(payment.paymentMethod)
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
      </EntryHead>
      <span className="text-right">
        <b className="money">{formatCurrency(payment.amountPaid)}</b>
        {!isVoided && changeAmount > 0 && (
          <small className="money">Cambio: {formatCurrency(changeAmount)}</small>
        )}
      </span>
      {canDelete && !isVoided && (
        <DeletionControl onDelete={(operationId) => onDelete(payment.id, operationId)} />
      )}
    </li>
  )
}

function DeletionControl({ onDelete }: { onDelete: (operationId: string) => Promise<boolean> }) {
  const [isDeleting, run] = useRunning()
  const question = useInlineQuestion({ isBusy: isDeleting })
  const { ensureOperationId } = useOperationKeys<"deletion">()

  const deletePayment = async () => {
    try {
      if (!(await onDelete(ensureOperationId("deletion")))) question.setAsking(false)
    } catch (failure) {
      // It may have been done all the same: the question stays, and a second yes sends the same key.
      await alertFailure(failure, "No se pudo eliminar el pago.", "No se pudo eliminar el pago")
    }
  }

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
  return (
    <span className="flex gap-1.5" {...question.frame}>
      <Button
        variant="destructive"
        size="sm"
        aria-label="Confirmar eliminación del pago"
        busy={isDeleting}
        onClick={() => run(deletePayment)}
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
