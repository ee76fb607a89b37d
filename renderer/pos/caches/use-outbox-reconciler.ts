import { useEffect } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { NO_ANSWER, OTHER_BOOKS } from "../../../common/refusal-codes.ts"
import type { OutboxFailed, OutboxKind } from "../../../common/sales/outbox.ts"
import { bridge } from "../../shell/bridge.ts"
import { toPosCustomer } from "../../shell/customers/customer-service.ts"
import { useRefreshPOSData } from "../../shell/operations/refresh.ts"
import { usePOSStore } from "../pos-store.ts"
import { contentOf } from "../saving/sale-content.ts"
import { readTicketNews, type TicketNews } from "./ticket-news.ts"

const LABELS: Record<OutboxKind, string> = {
  "order:create": "el pedido",
  "payment:process": "el cobro",
  "ticket:edit": "la edición",
}

/** Why it failed, and what is left to do about it. */
function adviseOn({ kind, code, reason, invoiceId, order }: OutboxFailed, now?: TicketNews): string {
  if (now?.news) {
    if (now.isOpen) return now.news
    return now.ticket.isDeleted
      ? `${now.news} Si la venta se hizo, vuelve a registrarla.`
      : `${now.news} Lo que hayas recibido por este cobro está de más.`
  }
  const cause = `${reason.replace(/\.$/, "")}.`
  // It may have been done all the same.
  if (code === NO_ANSWER) return cause
  if (code === OTHER_BOOKS) return `${cause} Queda en este equipo y se enviará si vuelven los datos de antes.`
  if (order) return `${cause} La operación fue revertida; sus productos están otra vez en el carrito.`
  // The ticket could not be read, and somebody else may have collected it.
  if (kind === "payment:process" && invoiceId && !now)
    return `${cause} Revisa el ticket antes de cobrarlo otra vez.`
  return `${cause} La operación fue revertida; vuelve a registrarla.`
}

async function explain(refusal: OutboxFailed) {
  const { kind, code, ticket_number, amount, customer_name, invoiceId } = refusal
  const names = [ticket_number, amount === undefined ? null : formatCurrency(amount), customer_name]
  const known = names.filter(Boolean).join(", ")
  // Other books have another ticket under its id.
  const mayAsk = kind === "payment:process" && invoiceId !== undefined && code !== OTHER_BOOKS
  const now = mayAsk ? await readTicketNews(invoiceId, amount) : undefined
  const items = refusal.items ?? now?.ticket.lines ?? []
  const content = items.length > 0 ? ` ${contentOf(items)}` : ""
  return `No se pudo sincronizar ${LABELS[kind]} pendiente${known && ` (${known})`}: ${adviseOn(refusal, now)}${content}`
}

/** Hands the goods back as soon as no other sale is in the way. */
function giveBack({ order, customer_name }: OutboxFailed, done: () => void) {
  const tryNow = () => {
    const { cart, isEditMode, isProcessing, refill } = usePOSStore.getState()
    if (cart.length > 0 || isEditMode || isProcessing) return
    stop()
    const id = order!.customer_id
    refill(order!.items, id ? toPosCustomer({ id, name: customer_name ?? "" }) : null)
    done()
  }
  const stop = usePOSStore.subscribe(tryNow)
  tryNow()
}

const MOST_AT_ONCE = 5
const unread: OutboxFailed[] = []
let isTelling = false

async function tellNext() {
  const told = unread.splice(0, MOST_AT_ONCE)
  const text = (await Promise.all(told.map(explain))).join("\n\n")
  await bridge().dialog.alert(text, "error", "Sincronización fallida")
  for (const { id } of told) await bridge().outbox.confirmRefusal(id)
}

/** A morning may bring twenty refusals, one by one. Each is kept until its message has been closed. */
async function tell(refusal: OutboxFailed) {
  unread.push(refusal)
  if (isTelling) return
  isTelling = true
  // What could not be told or confirmed, the next till tells again; this one goes on with the others.
  while (unread.length > 0) await tellNext().catch(console.error)
  isTelling = false
}

/** Follows what the outbox replays: the till reads again, and says so when the server refused something for good. */
export function useOutboxReconciler() {
  const refresh = useRefreshPOSData()
  useEffect(() => bridge().outbox.onSynced(refresh), [refresh])
  useEffect(
    () =>
      bridge().outbox.onFailed((refusal) => {
        refresh()
        if (refusal.order) giveBack(refusal, () => tell(refusal))
        else tell(refusal)
      }),
    [refresh],
  )
}
