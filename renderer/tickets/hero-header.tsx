/*
 * Turns a ticket into the props of `ViewerHeader`. Icon, colour, title, number and date follow the
 * document on display, while customer, author and pills come from the main ticket, so choosing a
 * note leaves the sale's standing in view. The payment pill is left out for voided tickets and for
 * orders and loans.
 */
import { ClipboardList, FileMinus, FilePlus, Handshake, ReceiptText } from "lucide-react"
import { getDisplayNumber } from "../../common/printing/receipt-heading.ts"
import type { TicketView } from "../../common/sales/ticket-view.ts"
import { type ViewerControls, ViewerHeader } from "../shell/documents/viewer-header.tsx"
import { Badge, type Tone } from "../shell/kit/badge.tsx"
import type { DisplayedTicket } from "./displayed-ticket.ts"
import { formatHeaderMoment } from "./ticket-dates.ts"
import { isCreditOverdue } from "./ticket-standing.ts"

const LOOKS = {
  CREDIT_NOTE: { eyebrow: "Nota crédito", icon: FileMinus, tone: "bad" },
  DEBIT_NOTE: { eyebrow: "Nota débito", icon: FilePlus, tone: "good" },
  ORDER: { eyebrow: "Pedido", icon: ClipboardList, tone: "due" },
  LOAN: { eyebrow: "Préstamo a tercero", icon: Handshake, tone: "info" },
  SALE: { eyebrow: "Ticket de venta", icon: ReceiptText, tone: "info" },
} as const

/**
 * A ticket without `documentType` counts as the original and takes the look of its kind; a credit
 * note of a sale takes `CREDIT_NOTE`, not `SALE`.
 */
const lookOf = ({ documentType = "ORIGINAL", ticketType }: DisplayedTicket) =>
  LOOKS[documentType === "ORIGINAL" ? ticketType : documentType]

export function HeroHeader({
  displayTicket,
  mainTicket,
  ...controls
}: ViewerControls & { displayTicket: DisplayedTicket; mainTicket: TicketView }) {
  const { eyebrow, icon, tone } = lookOf(displayTicket)
  const { customerName, createdBy } = mainTicket
  return (
    <ViewerHeader
      icon={icon}
      tone={tone}
      kind={eyebrow}
      number={getDisplayNumber(displayTicket)}
      party={customerName}
      origin={formatHeaderMoment(displayTicket.createdAt) + (createdBy ? ` · Por ${createdBy}` : "")}
      pills={
        <>
          <KindPill ticket={mainTicket} />
          {!mainTicket.isDeleted && mainTicket.ticketType === "SALE" && <PaymentPill ticket={mainTicket} />}
        </>
      }
      {...controls}
    />
  )
}

const KINDS = {
  ORDER: { standing: "Pedido", voided: "Pedido anulado", tone: "due" },
  LOAN: { standing: "Préstamo", voided: "Préstamo anulado", tone: "due" },
  SALE: { standing: "Venta", voided: "Venta anulada", tone: "good" },
} as const

function KindPill({ ticket: { ticketType, isDeleted } }: { ticket: TicketView }) {
  const { standing, voided, tone } = KINDS[ticketType]
  return (
    <Badge caps tone={isDeleted ? "bad" : tone}>
      {isDeleted ? voided : standing}
    </Badge>
  )
}

/**
 * Without a credit, a pending sale with 20 paid is «Parcial» and with 0 paid «Por cobrar».
 */
function paymentStateOf({ credit, isPending, amountPaid }: TicketView): [string, Tone] {
  // A sale whose payment was reversed owes without having a credit.
  if (!credit && isPending) return [amountPaid > 0 ? "Parcial" : "Por cobrar", "due"]
  // Settled comes before the due date, or a credit paid in full would turn «Vencida» once its date
  // had passed.
  if (!credit || credit.status === "PAID") return ["Pagada", "good"]
  // Lateness outranks a part payment: a `PARTIAL` credit past its date shows «Vencida».
  if (isCreditOverdue(credit.dueDate)) return ["Vencida", "bad"]
  return [credit.status === "PARTIAL" ? "Parcial" : "Por cobrar", "due"]
}

function PaymentPill({ ticket }: { ticket: TicketView }) {
  const [label, tone] = paymentStateOf(ticket)
  return (
    <Badge caps tone={tone}>
      {label}
    </Badge>
  )
}
