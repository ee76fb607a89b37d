/*
 * Shows the transport of one purchase in a collapsible section: the carrier with its figures, the
 * payments made so far, and buttons to pay or edit. Without a carrier it shows an empty state
 * whose button opens the same edit dialog. All figures come from the purchase passed in, and its
 * carrier credit may be null even when a carrier is set, so each reader of the credit has its own
 * fallback. Editing goes through a form store owned here, while paying is handed over to
 * openPayment.
 */
import { HandCoins, IdCard, Pencil, Phone, Plus, Truck } from "lucide-react"
import type { ReactNode } from "react"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type {
  CarrierCreditView,
  CarrierSnapshot,
  PurchaseView,
} from "../../../common/purchasing/purchases.ts"
import { creditStatusLook } from "../../shell/documents/credit-statuses.ts"
import { useFormStore } from "../../shell/forms/form-store.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { CollapsibleSection } from "../../shell/kit/sections/collapsible-section.tsx"
import { FREIGHT_METHODS, openPayment } from "../carriers/carrier-payment.ts"
import { returnedOf } from "../purchase-balances.ts"
import { EditTransportDialog } from "./edit-transport-dialog.tsx"

/** Who brought a purchase, what they are owed for it and what they were paid. The window mounts `CarrierPaymentForm`. */
export function TransportSection({ purchase }: { purchase: PurchaseView }) {
  // One store serves both the edit and the assign button. The dialog bound to it is mounted
  // outside the two branches, so it stays in place when saving switches the section from one to
  // the other.
  const editing = useFormStore()
  // Passes just the id, since the dialog reads the purchase itself before filling its fields.
  const edit = () => editing.openEdit(purchase.id)
  // The pay button needs a credit with a balance above 0, so a carrier without a credit, or one
  // paid in full, offers no payment. An empty purchase number falls back to the id, as in "Compra
  // #12".
  const { carrier, carrier_credit: credit } = purchase
  // Looked up even when there is no credit, in which case the status passed is undefined. The
  // result is displayed just where a carrier exists.
  const status = creditStatusLook(credit?.status)
  return (
    <CollapsibleSection
      grouped
      title="Transporte"
      subtitle={carrier ? carrier.name : "Sin asignar"}
      icon={Truck}
      trailing={carrier && <Badge tone={status.tone}>{status.label}</Badge>}
    >
      {carrier ? (
        <div className="grid gap-3">
          <CarrierSummary purchase={purchase} carrier={carrier} />
          <div className="flex items-center justify-between gap-3">
            <Badge tone={status.tone} caps>
              {status.label}
            </Badge>
            {credit && credit.balance > 0 && (
              <Button
                variant="success"
                size="sm"
                onClick={() =>
                  openPayment({
                    carrierCreditId: credit.id,
                    balance: credit.balance,
                    paid: credit.paid_amount,
                    purchaseLabel: purchase.purchase_number || `Compra #${purchase.id}`,
                  })
                }
              >
                <HandCoins aria-hidden />
                Registrar abono
              </Button>
            )}
          </div>
          <TransportPaymentsList credit={credit} />
          <Button variant="outline" onClick={edit}>
            <Pencil aria-hidden />
            Editar transportista
          </Button>
        </div>
      ) : (
        <ReportEmptyState
          icon={Truck}
          title="Sin transportista asignado"
          hint="Asigna uno para registrar costos de flete y abonos."
          action={
            <Button variant="outline" size="sm" onClick={edit}>
              <Plus aria-hidden />
              Asignar transportista
            </Button>
          }
        />
      )}
      <EditTransportDialog store={editing} />
    </CollapsibleSection>
  )
}

/**
 * Expects a carrier, which the caller has checked. Identification and phone are left out when
 * empty, while missing kilos read as 0 kg.
 */
function CarrierSummary({ purchase, carrier }: { purchase: PurchaseView; carrier: CarrierSnapshot }) {
  const { transport_cost, total_kilos, carrier_credit } = purchase
  // Without a credit the whole freight counts as owed: a cost of 80,000 gives a balance of 80,000,
  // marked as bad. A credit with a balance of 0 keeps that 0, because the fallback replaces null
  // or undefined but not zero, and it is marked as good.
  const balance = carrier_credit?.balance ?? transport_cost
  return (
    <>
      <div className="text-sm">
        <small className="quiet">Transportista</small>
        <p className="font-semibold">{carrier.name}</p>
        <p className="quiet flex flex-wrap gap-x-4">
          {carrier.identification && (
            <span className="inline-flex items-center gap-1.5">
              <IdCard aria-label="Identificación" className="size-3.5" />
              {carrier.identification}
            </span>
          )}
          {carrier.phone && (
            <span className="inline-flex items-center gap-1.5">
              <Phone aria-label="Teléfono" className="size-3.5" />
              {carrier.phone}
            </span>
          )}
        </p>
      </div>
      <dl className="grid grid-cols-2 gap-2">
        <TransportMetric label="Costo flete" value={formatCurrency(transport_cost)} />
        <TransportMetric label="Kilos" value={`${formatNumber(total_kilos ?? 0, 3)} kg`} />
        <TransportMetric
          label="Abonado"
          value={formatCurrency(carrier_credit?.paid_amount ?? 0)}
          className="is-good"
        />
        <TransportMetric
          label="Saldo"
          value={formatCurrency(balance)}
          className={balance > 0 ? "is-bad" : "is-good"}
        />
      </dl>
    </>
  )
}

/**
 * One term and its value, to be placed inside a description list. The class name defaults to an
 * empty string so that the word "undefined" does not end up in the markup.
 */
const TransportMetric = ({
  label,
  value,
  className = "",
}: {
  label: string
  value: ReactNode
  className?: string
}) => (
  <div className="rounded-md bg-muted px-3 py-2">
    <dt className="quiet text-xs">{label}</dt>
    <dd className={`money font-semibold ${className}`}>{value}</dd>
  </div>
)

function TransportPaymentsList({ credit }: { credit: CarrierCreditView | null }) {
  // A null credit and a credit without payments both become an empty list, and so end in the same
  // message.
  const payments = credit?.payments ?? []
  // Compares the payments with the credit, because money given back by an edit leaves the payments
  // listed. The sum gets its own line below the list, and no line when it is 0.
  const returned = returnedOf(payments, credit)
  // Returning here keeps the heading, with its count, from appearing above an empty list.
  if (payments.length === 0) return <p className="quiet text-sm">Sin abonos registrados</p>
  return (
    <div className="grid gap-2 text-sm">
      <h4 className="font-semibold">Abonos registrados ({payments.length})</h4>
      <ul className="grid gap-2">
        {payments.map(({ id, amount, payment_method, description, created_at, created_by }) => {
          // Each payment method a credit can hold needs an entry in this table, since the lookup
          // is destructured without a fallback. The icon is renamed with a capital because JSX
          // reads a lowercase tag as an HTML element.
          const { label, icon: Icon, tone } = FREIGHT_METHODS[payment_method]
          return (
            <li key={id} className="flex items-start gap-3">
              <span className={`tile ${tone}`}>
                <Icon aria-hidden />
              </span>
              <div className="min-w-0 flex-1">
                <p className="flex justify-between gap-3">
                  <strong className="money is-good">{formatCurrency(amount)}</strong>
                  <small className="quiet uppercase">{label}</small>
                </p>
                {description && <Cut as="p" text={description} />}
                <p className="quiet text-xs">
                  {formatInMachineZone(created_at, "DD MMM YYYY · h:mm a")}
                  {created_by && ` · ${created_by}`}
                </p>
              </div>
            </li>
          )
        })}
      </ul>
      {returned > 0 && <p className="quiet">Devuelto al corregir la compra: {formatCurrency(returned)}</p>}
    </div>
  )
}
