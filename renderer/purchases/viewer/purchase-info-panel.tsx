/*
 * Lays out the money, the delivery and the payment history of one purchase. The parts keep no
 * state and ask the back end for nothing: they derive what they show from the purchase on each
 * render, so a refreshed purchase is enough to bring them up to date. Balance and refunds come
 * from the shared balance helpers. The summary is a plain card, while delivery and payments sit in
 * collapsible sections.
 */
import { ArrowRightLeft, Banknote, History, PackageCheck, PackageOpen } from "lucide-react"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import type { PurchasePaymentView, PurchaseView } from "../../../common/purchasing/purchases.ts"
import { EntryHead } from "../../shell/documents/entry-head.tsx"
import { SimpleMetric } from "../../shell/documents/simple-metric.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { CollapsibleSection } from "../../shell/kit/sections/collapsible-section.tsx"
import { paymentMethodText } from "../payment-method.ts"
import { purchaseBalance, returnedOf } from "../purchase-balances.ts"
import { DeliveryPill } from "./purchase-pills.tsx"

/** A dash where there is no such moment. */
const formatDateTimeOrDash = (moment: string | null) => formatInMachineZone(moment, "DD MMM YYYY · h:mm a")

/**
 * The invoice badge needs an `invoice_date` that can be parsed, as `Date.parse` gives NaN for an
 * empty or malformed text. With a number it reads "Factura FE-10233 · 13 may 2026", without one
 * "Factura del 13 may 2026".
 */
export function FinancialSummaryCard({ purchase }: { purchase: PurchaseView }) {
  // Without a `credit` the whole `total` counts as paid: a purchase of 280.402 then shows 280.402
  // under "Abonado".
  const { total, subtotal, iva_total, invoice_date, invoice_number, credit } = purchase
  // Above zero it gives "Saldo" the bad tone; zero or less keeps the good one.
  const balance = purchaseBalance(purchase)
  return (
    <section className="money-card">
      <header>
        <strong>Resumen financiero</strong>
        {!Number.isNaN(Date.parse(invoice_date)) && (
          <Badge title="Fecha de la factura del proveedor">
            Factura {invoice_number ? `${invoice_number} · ` : "del "}
            {formatInMachineZone(invoice_date, "DD MMM YYYY")}
          </Badge>
        )}
      </header>
      <div className="row">
        <b className="money big">{formatCurrency(total)}</b>
        <dl>
          <SimpleMetric label="Abonado" value={formatCurrency(credit?.paid_amount ?? total)} tone="good" />
          <SimpleMetric label="Saldo" value={formatCurrency(balance)} tone={balance > 0 ? "bad" : "good"} />
        </dl>
      </div>
      <p className="quiet money text-sm">
        Subtotal {formatCurrency(subtotal)} · IVA {formatCurrency(iva_total)}
      </p>
    </section>
  )
}

export function DeliverySection({ purchase }: { purchase: PurchaseView }) {
  // A yes-or-no reading of the status: whatever is not "RECEIVED" shows as still to be delivered,
  // and a new status would land there too.
  const isReceived = purchase.status === "RECEIVED"
  return (
    <CollapsibleSection
      grouped
      title="Entrega"
      subtitle={isReceived ? "Recibida" : "Pendiente de entrega"}
      icon={isReceived ? PackageCheck : PackageOpen}
      iconTone={isReceived ? "good" : "due"}
      trailing={<DeliveryPill caps={false} status={purchase.status} />}
    >
      {isReceived ? (
        <DeliveryReceivedMeta {...purchase} />
      ) : (
        <p className="quiet px-1 text-sm">
          Marca la compra como recibida para cargar la mercancía al inventario.
        </p>
      )}
    </CollapsibleSection>
  )
}

/**
 * Either field may be missing without hiding the other; the quiet text appears only when both are
 * empty.
 */
const DeliveryReceivedMeta = ({
  received_by,
  received_at,
}: Pick<PurchaseView, "received_by" | "received_at">) => (
  <div className="px-1 text-sm">
    {received_by && <p>Receptor: {received_by}</p>}
    {received_at && <p>Recepción: {formatDateTimeOrDash(received_at)}</p>}
    {!received_by && !received_at && <p className="quiet">Sin metadatos de recepción.</p>}
  </div>
)

export function PaymentsHistorySection({ payments, credit }: Pick<PurchaseView, "payments" | "credit">) {
  // Zero picks the empty texts and also turns `trailing` into false, so no badge with a 0 is
  // drawn.
  const count = payments.length
  // Refunded money is no row of the list. It gets a line of its own below, even when the list is
  // empty, and none when nothing was returned.
  const returned = returnedOf(payments, credit)
  return (
    <CollapsibleSection
      grouped
      title="Historial de abonos"
      subtitle={count ? formatCount(count, "registrado", "registrados") : "Sin abonos registrados"}
      icon={History}
      iconTone="good"
      trailing={count > 0 && <Badge>{count}</Badge>}
    >
      {count === 0 ? (
        <p className="quiet px-1 text-sm">Aún no se han registrado abonos a esta compra.</p>
      ) : (
        <ul>
          {payments.map((payment) => (
            <PurchasePaymentRow key={payment.id} payment={payment} />
          ))}
        </ul>
      )}
      {returned > 0 && (
        <p className="quiet px-1 text-sm">Devuelto al corregir la compra: {formatCurrency(returned)}</p>
      )}
    </CollapsibleSection>
  )
}

function PurchasePaymentRow({ payment }: { payment: PurchasePaymentView }) {
  const { payment_number, payment_method, amount, created_at, created_by } = payment
  // Cash alone gets the banknote and the good tone; the other methods share the arrows. The
  // method's text is made from the whole payment, not from this flag.
  const isCash = payment_method === "CASH"
  return (
    <li className="ticket-entry">
      <EntryHead
        icon={isCash ? Banknote : ArrowRightLeft}
        tone={isCash ? "good" : "info"}
        title={<span className="mono">{payment_number}</span>}
      >
        <small>{paymentMethodText(payment)}</small>
        <small>
          {formatDateTimeOrDash(created_at)}
          {created_by && ` · ${created_by}`}
        </small>
      </EntryHead>
      <b className="money is-good">{formatCurrency(amount)}</b>
    </li>
  )
}
