/*
 * Lists purchases that still have a balance, one row each, which opens the purchase and carries a
 * button to pay it. It keeps no state and does not sort: the rows stand in the order received,
 * which the caption announces as soonest due first, and what the user does goes back to the caller
 * as a purchase id.
 */
import { HandCoins } from "lucide-react"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import { type PayableItem, paidShare, rowDueStatus } from "../../../../common/purchasing/payables.ts"
import { formatDueShort } from "../../../../common/purchasing/payment-due.ts"
import { PaymentDueBadge } from "../../../purchases/payment-term/payment-due-badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { ProgressBar } from "../../../shell/kit/figures/progress-bar.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { activateOnKey } from "../../../shell/kit/lists/report-rows.tsx"

/**
 * What the rows need besides their purchase. The table gathers these props in `actions` and passes
 * them on untouched, so a new one added here reaches `PayableRow` without further change.
 */
interface RowActions {
  dueSoonDays: number | undefined
  onOpen: (purchaseId: number) => void
  onPay: (purchaseId: number) => void
}

export const PayablesTable = ({ items, ...actions }: RowActions & { items: readonly PayableItem[] }) => (
  <div className="payables">
    <table className="grid-table">
      <caption className="sr">Compras con saldo por pagar, de la que vence primero a la última</caption>
      <thead>
        <tr>
          <th className="w-[156px]">Vencimiento</th>
          <th>Proveedor</th>
          <th className="r roomy w-[108px]">Total</th>
          <th className="r medium w-[88px]">Abonado</th>
          <th className="r w-[108px]">Saldo</th>
          <th className="w-[90px]">
            <span className="sr">Acciones</span>
          </th>
        </tr>
      </thead>
      <tbody>
        {items.map((item) => (
          <PayableRow key={item.purchase_id} item={item} {...actions} />
        ))}
      </tbody>
    </table>
  </div>
)

/**
 * The small line under the badge: the due day if there is one, else the day of the purchase,
 * introduced by "Compra del" so that nobody takes it for a due day, else a dash.
 */
function dayOf(item: PayableItem, dueDay: string | null) {
  if (dueDay) return formatDueShort(dueDay)
  return item.invoice_date ? `Compra del ${formatDueShort(item.invoice_date)}` : "—"
}

/**
 * The whole row acts as a button, so it can take the focus and answers to keys as well as to
 * clicks, and its label tells which purchase it opens.
 */
function PayableRow({ item, dueSoonDays, onOpen, onPay }: RowActions & { item: PayableItem }) {
  const { purchase_id: id, purchase_number: number, supplier_name: supplier, invoice_number } = item
  // The badge, the day below it and the red of an overdue balance all come from this one status,
  // so they cannot contradict each other.
  const status = rowDueStatus(item, dueSoonDays)
  // With invoice 20417 the line ends in "Factura 20417"; without an invoice number it ends in
  // "Remisión".
  const documents = `${number} · ${invoice_number ? `Factura ${invoice_number}` : "Remisión"}`
  return (
    <tr
      tabIndex={0}
      aria-label={`Ver compra ${number} de ${supplier}`}
      onClick={() => onOpen(id)}
      onKeyDown={(event) => activateOnKey(event, () => onOpen(id))}
    >
      <td>
        <PaymentDueBadge status={status} />
        <small>{dayOf(item, status.due_key)}</small>
      </td>
      <td>
        <Cut as="div" text={supplier} />
        <Cut as="small" text={documents} />
      </td>
      <td className="r money roomy">{formatCurrency(item.total)}</td>
      <td className="r money medium">
        {formatCurrency(item.paid)}
        <ProgressBar thin value={paidShare(item)} ariaLabel={`Abonado de la compra ${number}`} />
      </td>
      <td className={joinClasses("r money font-semibold", status.tone === "overdue" && "is-bad")}>
        {formatCurrency(item.balance)}
      </td>
      <td className="r">
        <Button
          variant="outline"
          size="sm"
          onClick={(event) => {
            // The button lies inside the row, whose click opens the purchase. If the event went
            // on, `onOpen` would run after `onPay`, and in `Payables` its `withPayment: false`
            // would replace the request to pay.
            event.stopPropagation()
            onPay(id)
          }}
        >
          <HandCoins aria-hidden />
          Abonar
        </Button>
      </td>
    </tr>
  )
}
