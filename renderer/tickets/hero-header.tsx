import { ClipboardList, FileMinus, FilePlus, Handshake, ReceiptText, X } from "lucide-react"
import { getDisplayNumber } from "../../common/printing/receipt-heading.ts"
import type { TicketView } from "../../common/sales/ticket-view.ts"
import { Badge, type Tone } from "../shell/kit/badge.tsx"
import { Button } from "../shell/kit/button.tsx"
import { type ViewMode, ViewModeToggle2 } from "../shell/kit/sections/view-mode-toggle.tsx"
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

const lookOf = ({ documentType = "ORIGINAL", ticketType }: DisplayedTicket) =>
  LOOKS[documentType === "ORIGINAL" ? ticketType : documentType]

export function HeroHeader({
  displayTicket,
  mainTicket,
  currentMode,
  onSelectMode,
  onClose,
}: {
  displayTicket: DisplayedTicket
  mainTicket: TicketView
  currentMode: ViewMode
  onSelectMode: (mode: ViewMode) => void
  onClose: () => void
}) {
  const { eyebrow, icon: Icon, tone } = lookOf(displayTicket)
  const { customerName, createdBy } = mainTicket
  const origin = formatHeaderMoment(displayTicket.createdAt) + (createdBy ? ` · Por ${createdBy}` : "")
  return (
    <header>
      <span className={`tile lg ${tone}`}>
        <Icon aria-hidden />
      </span>
      <div className="title">
        <small>{eyebrow}</small>
        <h1>{getDisplayNumber(displayTicket)}</h1>
      </div>
      <div className="who">
        <strong className="cut" title={customerName}>
          {customerName}
        </strong>
        <small className="cut" title={origin}>
          {origin}
        </small>
      </div>
      <div className="flex gap-1.5">
        <KindPill ticket={mainTicket} />
        {!mainTicket.isDeleted && mainTicket.ticketType === "SALE" && <PaymentPill ticket={mainTicket} />}
      </div>
      <ViewModeToggle2 value={currentMode} onChange={onSelectMode} />
      <Button variant="ghost" size="icon" aria-label="Cerrar" title="Cerrar" onClick={onClose}>
        <X aria-hidden />
      </Button>
    </header>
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

function paymentStateOf({ credit, isPending, amountPaid }: TicketView): [string, Tone] {
  // A sale whose payment was reversed owes without having a credit.
  if (!credit && isPending) return [amountPaid > 0 ? "Parcial" : "Por cobrar", "due"]
  if (!credit || credit.status === "PAID") return ["Pagada", "good"]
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
