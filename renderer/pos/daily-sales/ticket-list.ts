import type { TicketListRow, TicketsListMode } from "../../../common/sales/ticket-list.ts"
import { bridge } from "../../shell/bridge.ts"
import { textFinder } from "../../shell/text-finder.ts"
import { formatTableLabel } from "../../tickets/ticket-labels.ts"
import { cachedTickets } from "../caches/ticket-rows.ts"

export const TICKETS_VIEW_MODE_OPTIONS: { value: TicketsListMode; label: string }[] = [
  { value: "mixed", label: "Todos" },
  { value: "orders_first", label: "Pedidos primero" },
  { value: "orders_only", label: "Solo pedidos" },
  { value: "sales_only", label: "Solo ventas" },
  { value: "credit_only", label: "Solo créditos" },
]

export type TicketsLimit = number | "all"

export const TICKETS_LIMIT_OPTIONS = [
  ...["20", "50", "100", "200"].map((count) => ({ value: count, label: count })),
  { value: "all", label: "Todos" },
]

/** More than any shop sells in a day. */
const resolveQueryLimit = (limit: TicketsLimit) => (limit === "all" ? 10_000 : limit)

const isProvisional = (row: TicketListRow) => row.id < 0

/** With the figures of the change that is still on its way, if this window made it. */
const asShown = (row: TicketListRow) =>
  cachedTickets().find(({ id, synced }) => id === row.id && !synced) ?? row

/**
 * The day's tickets, headed by this window's orders that still wait in the outbox. Those are replayed oldest first,
 * so the newest stay. A failure is thrown: the list keeps what it shows.
 */
export async function readTicketList(limit: TicketsLimit, mode: TicketsListMode) {
  const before = cachedTickets().filter(isProvisional)
  const [reply, outbox] = await Promise.all([
    bridge().tickets.get(resolveQueryLimit(limit), mode),
    bridge().outbox.getStatus(),
  ])
  if (!reply.success) throw new Error(reply.message)
  // Paid before this read or during it, whichever state of the ticket it found.
  const { pendingPaymentInvoiceIds } = await bridge().outbox.getStatus()
  const isPaid = ({ id }: TicketListRow) =>
    pendingPaymentInvoiceIds.includes(id) || outbox.pendingPaymentInvoiceIds.includes(id)
  const tickets = reply.tickets.map((row) => {
    if (isPaid(row)) return { ...asShown(row), ticketType: "SALE" as const, synced: false }
    return outbox.pendingEditInvoiceIds.includes(row.id) ? { ...asShown(row), synced: false } : row
  })
  // What was queued while this read was under way is in neither of its answers.
  const queuedSince = cachedTickets().filter(
    (row) => isProvisional(row) && !before.some(({ id }) => id === row.id),
  )
  const stillWaiting = before.slice(0, outbox.enabled ? outbox.pendingOrderCreateCount : 0)
  return [...queuedSince, ...stillWaiting, ...tickets]
}

const isOrder = (row: TicketListRow) => row.ticketType === "ORDER"

/** The server applies the mode too; this is for the rows that the till wrote itself since. */
export function applyTicketsViewMode(rows: readonly TicketListRow[], mode: TicketsListMode): TicketListRow[] {
  if (mode === "orders_only") return rows.filter(isOrder)
  if (mode === "sales_only") return rows.filter((row) => row.ticketType === "SALE")
  if (mode === "credit_only") return rows.filter((row) => row.isCredit)
  if (mode === "orders_first") return [...rows.filter(isOrder), ...rows.filter((row) => !isOrder(row))]
  return [...rows]
}

/** A ticket answers to what its row shows, such as its table or note, and a sale still to the number of its order. */
export const ticketFinder = textFinder<TicketListRow>((row) => [
  row.ticketNumber,
  row.saleNumber,
  row.customerName,
  formatTableLabel(row),
  row.notes,
])
