/*
 * Draws one ticket of the day's list and says beforehand how tall it will be. Both sides take
 * their extra lines from the same helper, so the height and the drawing agree on how many there
 * are. A click on the row goes to the caller, while the charge button hands the order to the
 * payment store. The cashier's permissions decide whether the profit and that button appear.
 */
import { CheckCheck, Hourglass } from "lucide-react"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { TicketListRow } from "../../../common/sales/ticket-list.ts"
import { FINAL_CONSUMER } from "../../../common/sales/ticket-view.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import {
  formatTableLabel,
  formatTimeOfDay,
  shownTicketNumber,
  TICKET_TYPES,
} from "../../tickets/ticket-labels.ts"
import { usePaymentStore } from "../checkout/payment-store.ts"

/** What the cloud service adds to an order, a line each. */
const remarksOf = (ticket: TicketListRow) =>
  [formatTableLabel(ticket), ticket.isAssignedToMe && "Asignado para alistar"].filter(
    (remark) => remark,
  ) as string[]

/**
 * A plain ticket takes 76, and an order with a table that is also assigned to this user takes 76 +
 * 16 * 2 = 108. A line added to the row, or a change of its text size, must be reflected here too.
 */
export const ticketRowHeight = (ticket: TicketListRow) => 76 + 16 * remarksOf(ticket).length

export function TicketRow({
  ticket,
  isHighlighted,
  onClick,
}: {
  ticket: TicketListRow
  isHighlighted: boolean
  onClick(): void
}) {
  const { canChargeOrders, canViewProfit } = usePermissions()
  // The sign of `id` matters below: a provisional order has a negative one and gets no charge
  // button until the server's own row replaces it.
  const { id, ticketType, total, synced } = ticket
  const { label, tone } = TICKET_TYPES[ticketType]
  const SyncMark = synced ? CheckCheck : Hourglass
  return (
    // biome-ignore lint/a11y: a row of a virtual list, whose keys the search field holds
    <div role="listitem" aria-current={isHighlighted} className="ticket-row" onClick={onClick}>
      <div>
        <Cut as="strong" text={shownTicketNumber(ticket)} />
        <Badge tone={tone}>{label}</Badge>
        {ticket.isCredit && <Badge tone="due">Crédito</Badge>}
        <b className="money">{formatCurrency(total)}</b>
      </div>
      <div>
        <div className="min-w-0 flex-1">
          <Cut as="p" className="text-sm" text={ticket.customerName || FINAL_CONSUMER} />
          {remarksOf(ticket).map((remark) => (
            <Cut key={remark} as="p" className="text-xs is-info" text={remark} />
          ))}
          <small>
            {formatTimeOfDay(ticket.createdAt)}
            <SyncMark
              role="img"
              aria-label={synced ? "Sincronizado" : "Pendiente de sincronizar"}
              className={synced ? undefined : "is-due"}
            />
            {canViewProfit && (
              <span className={ticket.profit < 0 ? "money is-bad" : "money is-good"}>
                {formatCurrency(ticket.profit)} ({formatNumber(ticket.margin, 1)}%)
              </span>
            )}
          </small>
        </div>
        {canChargeOrders && ticketType === "ORDER" && id > 0 && (
          <Button
            variant="success"
            // Tab reaches the button of the highlighted order.
            tabIndex={isHighlighted ? 0 : -1}
            onClick={(event) => {
              // The button sits inside the clickable row, so without this the same click would
              // also run the row's `onClick`.
              event.stopPropagation()
              // Reading the store at the moment of the click, not through its hook, spares the
              // rows a new render at each change of the payment.
              usePaymentStore.getState().openPaymentModal({
                selected_ticket_id: id,
                ticket_total: total,
                ticket_number: ticket.ticketNumber,
                customer_name: ticket.customerName,
              })
            }}
          >
            Cobrar
          </Button>
        )}
      </div>
    </div>
  )
}
