/*
 * Draws the agent's orders as a list in which one row is selected, and a same-shaped placeholder
 * for while they load. The list holds no state: the parent passes in the selected id, and a click
 * or an arrow key reports the wanted one through onSelect. Selection, tab order and focus hang
 * together: the selected row carries aria-current and tabIndex 0, and focusSelectedRow finds it by
 * that attribute.
 */
import { Bike, Store } from "lucide-react"
import type { KeyboardEvent } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { AgentOrder } from "../../../common/sales/agent-orders.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { InitialsAvatar } from "../../shell/kit/initials-avatar.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { Skeleton } from "../../shell/kit/skeleton.tsx"
import { customerLabel, formatPhone } from "../../shell/sales-agent/agent-customer.ts"
import { channelLabel, isPickup, itemsPreview, waitingLabel } from "./order-labels.ts"
import { ChannelMark, StatusPill, TicketChip } from "./order-marks.tsx"

/**
 * The row's button and the arrow-key handler both build the id here, which is how the handler
 * finds the button to focus.
 */
const rowId = (orderId: number) => `agent-order-${orderId}`

/**
 * Reads the DOM, so it must run after React has committed the new selection, for instance in an
 * effect. With no selected row on screen it does nothing.
 */
export const focusSelectedRow = () =>
  document.querySelector<HTMLElement>(".agent-orders [aria-current=true]")?.focus()

/** One order is always selected, and only its row takes part in the Tab order: the arrows lead to the others. */
export function AgentOrderList({
  orders,
  selectedId,
  litIds,
  showStatus,
  onSelect,
  onOpenTicket,
}: {
  orders: AgentOrder[]
  selectedId: number | undefined
  /** Those that have just arrived. */
  litIds: ReadonlySet<number>
  /**
   * True puts the status under the total; false puts the waiting time there.
   */
  showStatus: boolean
  onSelect: (id: number) => void
  onOpenTicket: (id: number) => void
}) {
  const moveSelection = (event: KeyboardEvent) => {
    // Other keys give undefined and are left to the browser.
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (!step) return
    event.preventDefault()
    // There is no wrapping: from the first row, ArrowUp looks up index -1 and gets undefined, as
    // ArrowDown does past the last. If the selected id isn't in the list, findIndex gives -1 and
    // ArrowDown lands on index 0.
    const next = orders[orders.findIndex(({ id }) => id === selectedId) + step]
    if (!next) return
    onSelect(next.id)
    // The next row may still have tabIndex -1 here. That keeps it out of the Tab order but doesn't
    // stop focus from a script.
    document.getElementById(rowId(next.id))?.focus()
  }
  return (
    <ul className="agent-orders" aria-label="Pedidos del agente" onKeyDown={moveSelection}>
      {orders.map((order) => (
        <Row
          key={order.id}
          order={order}
          isSelected={order.id === selectedId}
          isLit={litIds.has(order.id)}
          showStatus={showStatus}
          onSelect={onSelect}
          onOpenTicket={onOpenTicket}
        />
      ))}
    </ul>
  )
}

function Row({
  order,
  isSelected,
  isLit,
  showStatus,
  onSelect,
  onOpenTicket,
}: {
  order: AgentOrder
  isSelected: boolean
  isLit: boolean
  showStatus: boolean
  onSelect: (id: number) => void
  onOpenTicket: (id: number) => void
}) {
  const { id, reference, channel, chat_phone, ticket, items } = order
  const customer = customerLabel(order)
  const total = formatCurrency(order.total)
  // Shared with the ticket chip, so that Tab reaches the chip of the selected row and skips those
  // of the others.
  const tabIndex = isSelected ? 0 : -1
  const DeliveryIcon = isPickup(order) ? Store : Bike
  return (
    <li className={joinClasses(isSelected && "selected", isLit && "lit")}>
      <button
        type="button"
        id={rowId(id)}
        className="opens"
        aria-label={`${customer}, ${total}, ${reference}`}
        title={customer}
        aria-current={isSelected}
        tabIndex={tabIndex}
        onClick={() => onSelect(id)}
      />
      <span className="order-avatar">
        <InitialsAvatar name={customer} />
        <ChannelMark channel={channel} />
      </span>
      <div className="what">
        <div className="who">
          <strong>{customer}</strong>
          {chat_phone && <small>{formatPhone(chat_phone)}</small>}
          {order.customer_updated_at && <Badge tone="info">Actualizado</Badge>}
          {order.customer_request && <Badge tone="due">Pide cambio</Badge>}
          {isLit && <Badge tone="primary">Nuevo</Badge>}
        </div>
        <p>{itemsPreview(items)}</p>
        <div className="how">
          <DeliveryIcon aria-hidden />
          {isPickup(order) ? "Recoge" : "Domicilio"} · {reference}
          <span className="sr"> · {channelLabel(channel)}</span>
          {ticket && (
            <>
              {" · "}
              <TicketChip ticket={ticket} tabIndex={tabIndex} onOpen={onOpenTicket} />
            </>
          )}
        </div>
      </div>
      <div className="worth">
        <b className="money">{total}</b>
        {showStatus ? <StatusPill order={order} /> : <small>{waitingLabel(order.created_at)}</small>}
      </div>
    </li>
  )
}

/**
 * Hidden from screen readers. It reuses the list's class, so the layout holds when the rows
 * arrive.
 */
export const AgentOrderListSkeleton = () => (
  <div aria-hidden className="agent-orders">
    {Array.from({ length: 5 }, (_, row) => (
      <div key={row}>
        <Skeleton className="size-9 rounded-full" />
        <div className="grid flex-1 gap-2">
          <Skeleton className="h-4 w-40" />
          <Skeleton className="h-3 w-56 max-w-full" />
          <Skeleton className="h-3 w-28" />
        </div>
        <Skeleton className="h-4 w-20" />
      </div>
    ))}
  </div>
)
