/*
 * Draws the small marks of an order: its channel, its status and its ticket. The words come from
 * the label functions, and the tables here only add a tone to them.
 */
import { MessageCircle, Receipt, Send } from "lucide-react"
import type { AgentOrder, AgentOrderTicket } from "../../../common/sales/agent-orders.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { isWhatsappChannel, statusLabel, ticketKindLabel } from "./order-labels.ts"

/** The channel of a chat in its own colour, over the corner of an avatar or at the head of a line. */
export function ChannelMark({ channel }: Pick<AgentOrder, "channel">) {
  const isWhatsapp = isWhatsappChannel(channel)
  // Every channel but the two of WhatsApp shares the paper plane and goes without the "whatsapp"
  // class.
  const Icon = isWhatsapp ? MessageCircle : Send
  return (
    <i aria-hidden className={joinClasses("channel", isWhatsapp && "whatsapp")}>
      <Icon />
    </i>
  )
}

const STATUS_TONE = { pending: "due", taken: "good", dismissed: "neutral" } as const

export const StatusPill = ({ order }: { order: AgentOrder }) => (
  <Badge tone={STATUS_TONE[order.status]} className="dotted">
    {statusLabel(order)}
  </Badge>
)

/**
 * Keyed by the very words that ticketKindLabel returns, so a label changed there needs its key
 * changed here.
 */
const KIND_TONE = { Anulado: "void", Pedido: "primary", Venta: "good", Crédito: "violet", Préstamo: "due" }

/** Opens the ticket without touching the row under it. */
export function TicketChip({
  ticket,
  onOpen,
  tabIndex,
}: {
  ticket: AgentOrderTicket
  onOpen: (id: number) => void
  tabIndex?: number
}) {
  // One word picks the tone, fills the title and the spoken label, and decides whether the credit
  // suffix is shown.
  const kind = ticketKindLabel(ticket)
  return (
    <button
      type="button"
      className={joinClasses("pill ticket-chip", KIND_TONE[kind])}
      title={`Ver ${kind.toLowerCase()} ${ticket.number}`}
      aria-label={`Ver ticket ${ticket.number} (${kind})`}
      tabIndex={tabIndex}
      onClick={() => onOpen(ticket.id)}
    >
      <Receipt aria-hidden />
      <span>{ticket.number}</span>
      {kind === "Crédito" && "· Crédito"}
    </button>
  )
}
