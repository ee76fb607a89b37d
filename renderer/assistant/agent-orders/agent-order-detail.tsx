/*
 * Shows one order that came in through a chat, from its status and tools down to its items, and
 * holds the small dialogue in which it is dismissed. The order and the outcome of each change come
 * from the parent through props; the only state kept here is whether the dismissal box is open and
 * the reason typed so far. The status decides what stands under the header: a pending order can
 * show the box, any other shows who changed it. The smaller components below only turn fields of
 * the order into labels, and say so or leave the part out when a field is empty.
 */
import {
  Bike,
  Bot,
  ExternalLink,
  type LucideIcon,
  MessageSquareText,
  Phone,
  Store,
  Wallet,
} from "lucide-react"
import { type ReactNode, useRef, useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { AgentOrder, AgentOrderStatus } from "../../../common/sales/agent-orders.ts"
import { Alert, AlertTitle } from "../../shell/kit/alert.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { InitialsAvatar } from "../../shell/kit/initials-avatar.tsx"
import { contactPhone, customerLabel, digitsOf, formatPhone } from "../../shell/sales-agent/agent-customer.ts"
import { AgentOrderItems } from "./agent-order-items.tsx"
import { AgentOrderToolbar } from "./agent-order-toolbar.tsx"
import { CopyValue } from "./copy-value.tsx"
import { DismissBox } from "./dismiss-box.tsx"
import {
  channelAccountLabel,
  channelLabel,
  chatIdentity,
  chatWhatsappLink,
  fullDateLabel,
  isPickup,
  productCount,
  statusLabel,
  waitingLabel,
} from "./order-labels.ts"
import { ChannelMark, StatusPill, TicketChip } from "./order-marks.tsx"

/** One order in full. Give it the order's id as its key: what is begun on one must not go on at the next. */
export function AgentOrderDetail({
  order,
  busy,
  error,
  onChangeStatus,
  onTakeToTill,
  onOpenTicket,
}: {
  /**
   * Its status is read afresh at each render, so a change made by the parent also swaps the parts
   * that depend on it.
   */
  order: AgentOrder
  /** Its status is being changed. */
  busy: boolean
  /**
   * Shown under the header for as long as the parent passes it; nothing here clears it.
   */
  error: string | undefined
  /**
   * Resolves to whether the change was made. On false the dismissal box stays open with its text,
   * so the user can try again.
   */
  onChangeStatus: (status: AgentOrderStatus, note?: string) => Promise<boolean>
  /**
   * Handed on to the toolbar; nothing here waits for it.
   */
  onTakeToTill: () => Promise<void>
  onOpenTicket: (id: number) => void
}) {
  const { reference, status, customer_request, customer_request_at, customer_updated_at } = order
  // Not enough by itself to show the box: the status must be pending too, so the box goes away
  // when the order is changed from elsewhere.
  const [isDismissing, setDismissing] = useState(false)
  // Lives here and not in the box, so a reason typed before cancelling is there again when the box
  // is reopened.
  const [reason, setReason] = useState("")
  // The toolbar attaches this to its dismiss button, so that the focus can return there.
  const dismissTool = useRef<HTMLButtonElement>(null)
  const name = customerLabel(order)

  // For cancelling only. The box takes the focused element with it when it goes, and without the
  // second step a keyboard user would lose their place.
  const closeDismissal = () => {
    setDismissing(false)
    dismissTool.current?.focus()
  }
  // The reason is optional: "  agotado " is sent as "agotado", and one of spaces alone as
  // undefined, so no empty note is passed on.
  const dismiss = async () => {
    if (await onChangeStatus("dismissed", reason.trim() || undefined)) setDismissing(false)
  }

  // Where labels are joined, filter(Boolean) drops the empty ones first, so that a missing time or
  // payment method leaves no stray dot.
  return (
    <article className="agent-order" aria-label={`Pedido ${reference}`}>
      <header>
        <small>{reference}</small>
        <StatusPill order={order} />
        <AgentOrderToolbar
          order={order}
          busy={busy}
          dismissRef={dismissTool}
          onTakeToTill={onTakeToTill}
          onOpenTicket={onOpenTicket}
          onChangeStatus={onChangeStatus}
          onDismiss={() => setDismissing(true)}
        />
      </header>
      {error && <Alert variant="destructive">{error}</Alert>}
      {customer_request && (
        <Alert variant="warning" role="note" aria-label="Solicitud del cliente">
          <AlertTitle>
            {["El cliente pidió un cambio", waitingLabel(customer_request_at)].filter(Boolean).join(" · ")}
          </AlertTitle>
          <p className="whitespace-pre-line">{customer_request}</p>
          <p>El pedido ya estaba tomado: contáctalo para atenderla.</p>
        </Alert>
      )}
      {isDismissing && status === "pending" && (
        <DismissBox
          reason={reason}
          busy={busy}
          onReasonChange={setReason}
          onCancel={closeDismissal}
          onDismiss={dismiss}
        />
      )}
      {status !== "pending" && <StatusLine order={order} onOpenTicket={onOpenTicket} />}
      <div className="customer">
        <span className="order-avatar">
          <InitialsAvatar name={name} />
          <ChannelMark channel={order.channel} />
        </span>
        <div className="min-w-0 grow basis-40">
          <h2>{name}</h2>
          <small>{fullDateLabel(order.created_at)}</small>
        </div>
        {customer_updated_at && (
          <Badge tone="info">Actualizado por el cliente · {waitingLabel(customer_updated_at)}</Badge>
        )}
      </div>
      <ChatStrip order={order} />
      <div className="amount">
        <b className="money">{formatCurrency(order.total)}</b>
        <small>{[productCount(order), order.payment_method].filter(Boolean).join(" · ")}</small>
      </div>
      <OrderFacts order={order} />
      <AgentOrderItems order={order} />
    </article>
  )
}

/** Who did what to an order that is no longer waiting. */
function StatusLine({ order, onOpenTicket }: { order: AgentOrder; onOpenTicket: (id: number) => void }) {
  // Each of these can be missing and then takes its own words with it: with a name but no time the
  // line ends after "por Ana", and with neither only the status label is left.
  const { ticket, status_changed_by, status_changed_at, status_note } = order
  return (
    <div className="standing">
      {ticket && <TicketChip ticket={ticket} onOpen={onOpenTicket} />}
      <span>
        {statusLabel(order)}
        {status_changed_by && ` por ${status_changed_by}`}
        {status_changed_at && ` · ${fullDateLabel(status_changed_at)}`}
      </span>
      {status_note && <q>{status_note}</q>}
    </div>
  )
}

/**
 * The chat that the order came from, which need not have a phone number.
 */
function ChatStrip({ order }: { order: AgentOrder }) {
  // Without a phone the label still tells who the chat is with, but in a quiet style and with
  // nothing to copy. With one, the label is the number, and it is copied just as it is shown.
  const { phone, label } = chatIdentity(order)
  // May be empty even when there is a phone, so the button asks for both.
  const link = chatWhatsappLink(order)
  return (
    <section className="chat" aria-label="Chat del cliente">
      <ChannelMark channel={order.channel} />
      <span className={phone ? "number" : "quiet"}>{label}</span>
      {phone && <CopyValue value={label} label="número del chat" />}
      {phone && link && (
        <Button asChild variant="outline" size="sm">
          <a href={link} target="_blank" rel="noreferrer">
            Abrir chat
            <ExternalLink aria-hidden />
          </a>
        </Button>
      )}
    </section>
  )
}

/**
 * The phone row is left out when it would only repeat the number of the chat strip. With
 * 573005550100 as the chat's digits and 3005550100 as the customer's, the first ends with the
 * second, so the customer has no number of their own. When no phone is known at all the row comes
 * back, to say that it is missing.
 */
function OrderFacts({ order }: { order: AgentOrder }) {
  const { customer_phone, chat_phone, chat_display_name, delivery_address, payment_method, notes } = order
  // The number to show, which can be there although the customer gave none; only customer_phone
  // decides whether the row offers a copy.
  const phone = contactPhone(order)
  // The same number may be written with its country in one and without it in the other.
  const hasOwnPhone = customer_phone !== null && !digitsOf(chat_phone).endsWith(digitsOf(customer_phone))
  // Turns one row into either of two: the business as the place of pickup, or the delivery
  // address, with "Sin dirección" when there is none.
  const isPickedUp = isPickup(order)
  return (
    <section aria-label="Datos del pedido">
      <dl className="facts">
        {(hasOwnPhone || !phone) && (
          <Fact
            icon={Phone}
            label="Teléfono de contacto"
            value={phone && formatPhone(phone)}
            missing="No lo dio en la charla"
            copies={hasOwnPhone ? { value: customer_phone, label: "teléfono de contacto" } : undefined}
          >
            {chat_display_name && chat_display_name !== customerLabel(order) && (
              <small>En el chat: {chat_display_name}</small>
            )}
          </Fact>
        )}
        <Fact
          icon={isPickedUp ? Store : Bike}
          label={isPickedUp ? "Entrega" : "Domicilio"}
          value={isPickedUp ? "Recoge en el negocio" : delivery_address}
          missing="Sin dirección"
          copies={delivery_address ? { value: delivery_address, label: "dirección" } : undefined}
        />
        <Fact icon={Wallet} label="Forma de pago" value={payment_method} missing="No la indicó" />
        <Fact
          icon={Bot}
          label="Atendido por el agente en"
          value={[channelLabel(order.channel), channelAccountLabel(order)].filter(Boolean).join(" · ")}
        />
        {notes && <Fact icon={MessageSquareText} label="Notas del cliente" value={notes} />}
      </dl>
    </section>
  )
}

/** `missing` stands in place of what the customer did not say. */
const Fact = ({
  icon: Icon,
  label,
  value,
  missing,
  copies,
  children,
}: {
  icon: LucideIcon
  label: string
  /**
   * Null and an empty string count alike as not given, and are shown in the quiet style.
   */
  value: string | null
  /**
   * Left out by rows that have a value whenever they are shown, such as the notes.
   */
  missing?: string
  /**
   * Apart from the value because the two can differ: a phone is shown formatted but copied as it
   * was given. Without it the row has no copy button.
   */
  copies?: { value: string; label: string }
  /**
   * Stands under the value, and also under the text for a missing one.
   */
  children?: ReactNode
}) => (
  <div>
    <dt>
      <Icon aria-hidden />
      {label}
    </dt>
    <dd>
      <div>
        <span className={value ? undefined : "quiet"}>{value || missing}</span>
        {children}
      </div>
      {copies && <CopyValue {...copies} />}
    </dd>
  </div>
)
