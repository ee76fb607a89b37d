/*
 * Turns the raw fields of an agent's order and of its ticket into Spanish text, and finds the
 * WhatsApp link to its customer. Nothing here keeps state or changes an order: small functions for
 * the channel, the quantity and the moment feed the larger ones, up to orderAsText, which joins
 * them into one block. Missing or unreadable values mostly end as an empty string, a general word
 * or undefined instead of an error.
 */
import { capitalize, formatInBogota } from "../../../common/formats/date-time.ts"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type {
  AgentOrder,
  AgentOrderLine,
  AgentOrderStatus,
  AgentOrderTicket,
} from "../../../common/sales/agent-orders.ts"
import { toWhatsappNumber } from "../../../common/whatsapp.ts"
import { daysSince, recentLabel } from "../../shell/notifications/recent-time.ts"
import { contactPhone, customerLabel, formatPhone } from "../../shell/sales-agent/agent-customer.ts"

export const STATUS_OPTIONS = [
  { value: "pending", label: "Por tomar" },
  { value: "taken", label: "Tomados" },
  { value: "dismissed", label: "Descartados" },
  { value: "all", label: "Todos" },
] as const

const STATUS_LABEL: Record<AgentOrderStatus, string> = {
  pending: "Por tomar",
  taken: "Tomado",
  dismissed: "Descartado",
}

/**
 * The customer's cancellation has no status of its own: it is a dismissed order with a flag, and
 * the flag counts for nothing under another status.
 */
export const statusLabel = ({
  status,
  cancelled_by_customer,
}: Pick<AgentOrder, "status" | "cancelled_by_customer">) =>
  status === "dismissed" && cancelled_by_customer ? "Cancelado por el cliente" : STATUS_LABEL[status]

export const isWhatsappChannel = (channel: string | null) =>
  channel === "whatsapp" || channel === "whatsapp-web"

export const channelLabel = (channel: string | null) =>
  isWhatsappChannel(channel) ? "WhatsApp" : capitalize(channel || "chat")

/** The business's account on the channel where the agent answered. */
export function channelAccountLabel({ channel, channel_account }: AgentOrder): string | undefined {
  // formatPhone gives an empty string for an account without digits, such as "ventas", so the raw
  // account follows; an empty account ends as undefined.
  return (isWhatsappChannel(channel) && formatPhone(channel_account)) || channel_account || undefined
}

/** Who is at the other end of the chat: by phone, where the channel shares it. */
export function chatIdentity({ channel, chat_phone, chat_display_name }: AgentOrder) {
  // A phone is enough on any channel and leaves the display name out. Without one, the label says
  // where the chat is and adds the name if there is one.
  if (chat_phone) return { phone: chat_phone, label: formatPhone(chat_phone) }
  const where = isWhatsappChannel(channel) ? "WhatsApp no compartió el número" : channelLabel(channel)
  return { phone: null, label: [where, chat_display_name].filter(Boolean).join(" · ") }
}

const whatsappLink = (phone: string | null) => {
  const number = toWhatsappNumber(phone ?? "")
  return number ? `https://wa.me/${number}` : undefined
}

/**
 * The chat's number counts only on a WhatsApp channel. If it gives no link, as a landline does,
 * the customer's number is tried on every channel.
 */
export const chatWhatsappLink = ({ channel, chat_phone, customer_phone }: AgentOrder) =>
  (isWhatsappChannel(channel) ? whatsappLink(chat_phone) : undefined) ?? whatsappLink(customer_phone)

/**
 * The trim keeps blank text from being read as 0. What is no finite number, such as "media", is
 * shown as it came; the rest is rounded to four decimals, so 0.33333 becomes "0,3333".
 */
export const quantityLabel = (quantity: number | string) =>
  String(quantity).trim() && Number.isFinite(Number(quantity)) ? formatNumber(quantity, 4) : String(quantity)

export const productCount = ({ items_count }: AgentOrder) => formatCount(items_count, "producto", "productos")

export function itemsPreview(lines: readonly AgentOrderLine[], most = 2): string {
  if (lines.length === 0) return "Sin productos"
  const names = lines.slice(0, most).map(({ name }) => name)
  // With three lines and room for two, this adds " y 1 más"; when all of them fit it adds nothing.
  return names.join(" · ") + (lines.length > most ? ` y ${lines.length - most} más` : "")
}

const momentOf = (timestamp: string | null) => {
  // NaN makes an invalid date out of a missing timestamp; new Date(null) would be a valid one in
  // 1970.
  const moment = new Date(timestamp ?? Number.NaN)
  return Number.isNaN(moment.getTime()) ? undefined : moment
}

/** How long ago: "hace 5 min", "ayer 6:30 pm", "3 sep, 9:05 am", "3 sep 2025". */
export function waitingLabel(timestamp: string | null, now = new Date()): string {
  const moment = momentOf(timestamp)
  if (!moment) return ""
  // The order of the steps matters: recentLabel answers for the last hours, and only what it
  // leaves open is told by day, then by date.
  const recent = recentLabel(moment, now)
  if (recent) return recent
  const days = daysSince(moment, now)
  if (days < 2) return formatInBogota(moment, days === 0 ? "[hoy] h:mm a" : "[ayer] h:mm a")
  // Both years are taken in Bogotá, since 3:00 UTC on 1 January is still the old year there.
  const isThisYear = formatInBogota(moment, "YYYY") === formatInBogota(now, "YYYY")
  return formatInBogota(moment, isThisYear ? "D MMM, h:mm a" : "D MMM YYYY")
}

/** "viernes 5 de septiembre, 6:12 pm" */
export const fullDateLabel = (timestamp: string | null) =>
  momentOf(timestamp) ? formatInBogota(timestamp, "dddd D [de] MMMM, h:mm a") : ""

export const isPickup = ({ delivery_mode }: AgentOrder) => delivery_mode === "recoger"

/** The order to paste elsewhere. */
export function orderAsText(order: AgentOrder): string {
  const { reference, channel, items, total, delivery_address, payment_method, notes } = order
  const phone = contactPhone(order)
  // Any mode but "recoger" is written as a home delivery, with the address only when there is one.
  const delivery = isPickup(order)
    ? "recoge en el negocio"
    : ["domicilio", delivery_address].filter(Boolean).join(" — ")
  return [
    `Pedido ${reference} · ${channelLabel(channel)}`,
    "",
    ...items.map(
      ({ quantity, name, unit_price, total: amount }) =>
        `${quantityLabel(quantity)} × ${name} — ${formatCurrency(unit_price)} = ${formatCurrency(amount)}`,
    ),
    "",
    `Total: ${formatCurrency(total)}`,
    "",
    `Cliente: ${customerLabel(order)}`,
    ...(phone ? [`Teléfono: ${formatPhone(phone)}`] : []),
    `Entrega: ${delivery}`,
    ...(payment_method ? [`Pago: ${payment_method}`] : []),
    ...(notes ? [`Notas: ${notes}`] : []),
  ].join("\n")
}

export function ticketKindLabel({ type, is_credit, is_voided }: AgentOrderTicket) {
  // Voiding is asked first because a voided ticket keeps its type, and credit last because a loan
  // may carry that flag too.
  if (is_voided) return "Anulado"
  if (type === "ORDER") return "Pedido"
  if (type === "LOAN") return "Préstamo"
  return is_credit ? "Crédito" : "Venta"
}

/** The ticket that ties the order. */
export const liveTicketOf = ({ ticket }: AgentOrder) => (ticket?.is_voided ? null : ticket)
