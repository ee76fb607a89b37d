/*
 * Renders the recap lists of the checkout, one for a payment and one for a loan of goods. Both get
 * finished numbers through props and only pick labels, tones and rows from them. They hold no
 * state.
 */
import { formatPesos } from "../../../common/formats/numbers.ts"
import { FINAL_CONSUMER } from "../../../common/sales/ticket-view.ts"
import { Cut } from "../../shell/kit/cut.tsx"

const RecapRow = ({ label, value, tone }: { label: string; value: string; tone?: string }) => (
  <div>
    <dt>{label}</dt>
    <Cut as="dd" className={tone} text={value} />
  </div>
)

interface Ticket {
  ticketTotal: number
  customerName: string | null
}

/**
 * Change comes before credit, and credit before the paid state. A missing bank adds its own row
 * and holds back "Pago completo": 500 paid on a ticket of 500 still ends in "Falta elegir el
 * banco".
 */
export function PaymentSummary({
  ticketTotal,
  customerName,
  paymentAmount,
  changeAmount,
  creditAmount,
  allowsCredit,
  lacksBank,
  unusedAdvance,
}: Ticket & {
  paymentAmount: number
  changeAmount: number
  creditAmount: number
  /**
   * Where credit is not allowed, the same creditAmount is shown as money still missing ("Faltan").
   */
  allowsCredit: boolean
  lacksBank: boolean
  unusedAdvance: number
}) {
  // With nothing paid the whole ticket goes on credit; with 200 paid of 500, only the balance of
  // 300 does.
  const creditLabel = paymentAmount === 0 ? "Crédito total" : "Saldo a crédito"
  return (
    <section className="recap" aria-label="Resumen del Pago">
      <h3>Resumen del Pago</h3>
      <dl>
        <RecapRow label="Cliente" value={customerName ?? FINAL_CONSUMER} />
        <RecapRow label="Total del ticket" value={formatPesos(ticketTotal)} />
        <RecapRow
          label="Monto a pagar"
          tone={paymentAmount >= ticketTotal ? "is-good" : "is-due"}
          value={formatPesos(paymentAmount)}
        />
        {changeAmount > 0 ? (
          <RecapRow label="Devolución" value={formatPesos(changeAmount)} />
        ) : creditAmount > 0 ? (
          <RecapRow
            label={allowsCredit ? creditLabel : "Faltan"}
            tone="is-bad"
            value={formatPesos(creditAmount)}
          />
        ) : (
          !lacksBank && <RecapRow label="Estado" tone="is-good" value="Pago completo" />
        )}
        {lacksBank && <RecapRow label="Estado" tone="is-due" value="Falta elegir el banco" />}
      </dl>
      {unusedAdvance > 0 && (
        <p className="is-due">
          Tiene un anticipo de {formatPesos(unusedAdvance)}: elige «Anticipo» para usarlo.
        </p>
      )}
    </section>
  )
}

/**
 * Nothing is collected for a loan, so the amount due is a fixed 0 beside the value of the goods.
 */
export function LoanSummary({ ticketTotal, customerName }: Ticket) {
  return (
    <section className="recap" aria-label="Resumen del préstamo">
      <dl>
        <RecapRow label="Valor de la mercancía" value={formatPesos(ticketTotal)} />
        <RecapRow label="Cliente" value={customerName ?? "Sin cliente"} />
        <RecapRow label="A cobrar" value={formatPesos(0)} />
      </dl>
    </section>
  )
}
