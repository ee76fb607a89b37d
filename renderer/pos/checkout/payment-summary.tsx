import type { ReactNode } from "react"
import { formatPesos } from "../../../common/formats/numbers.ts"
import { FINAL_CONSUMER } from "../../../common/sales/ticket-view.ts"
import { joinClasses } from "../../shell/kit/join-classes.ts"

function RecapRow({ label, tone, children }: { label: string; tone?: string; children: ReactNode }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd className={joinClasses("cut", tone)}>{children}</dd>
    </div>
  )
}

interface Ticket {
  ticketTotal: number
  customerName: string | null
}

export function PaymentSummary({
  ticketTotal,
  customerName,
  paymentAmount,
  changeAmount,
  creditAmount,
}: Ticket & { paymentAmount: number; changeAmount: number; creditAmount: number }) {
  const creditLabel = paymentAmount === 0 ? "Crédito total" : "Saldo a crédito"
  return (
    <section className="recap" aria-label="Resumen del Pago">
      <h3>Resumen del Pago</h3>
      <dl>
        <RecapRow label="Cliente">{customerName ?? FINAL_CONSUMER}</RecapRow>
        <RecapRow label="Total del ticket">{formatPesos(ticketTotal)}</RecapRow>
        <RecapRow label="Monto a pagar" tone={paymentAmount >= ticketTotal ? "is-good" : "is-due"}>
          {formatPesos(paymentAmount)}
        </RecapRow>
        {changeAmount > 0 ? (
          <RecapRow label="Devolución">{formatPesos(changeAmount)}</RecapRow>
        ) : creditAmount > 0 ? (
          <RecapRow label={customerName === null ? "Faltan" : creditLabel} tone="is-bad">
            {formatPesos(creditAmount)}
          </RecapRow>
        ) : (
          <RecapRow label="Estado" tone="is-good">
            Pago completo
          </RecapRow>
        )}
      </dl>
    </section>
  )
}

export function LoanSummary({ ticketTotal, customerName }: Ticket) {
  return (
    <section className="recap" aria-label="Resumen del préstamo">
      <dl>
        <RecapRow label="Valor de la mercancía">{formatPesos(ticketTotal)}</RecapRow>
        <RecapRow label="Cliente">{customerName ?? "Sin cliente"}</RecapRow>
        <RecapRow label="A cobrar">{formatPesos(0)}</RecapRow>
      </dl>
    </section>
  )
}
