import { useEffect } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { OTHER_BOOKS } from "../../../common/refusal-codes.ts"
import type { OutboxFailed, OutboxKind } from "../../../common/sales/outbox.ts"
import { bridge } from "../../shell/bridge.ts"
import { toPosCustomer } from "../../shell/customers/customer-service.ts"
import { useRefreshPOSData } from "../../shell/operations/refresh.ts"
import { usePOSStore } from "../pos-store.ts"
import { contentOf } from "../saving/sale-content.ts"
import { readTicketNews } from "./ticket-news.ts"

const LABELS: Record<OutboxKind, string> = {
  "order:create": "el pedido",
  "payment:process": "el cobro",
  "ticket:edit": "la edición",
}

/** Why it failed, what is left to do about it, and what was in it. */
async function explain({ kind, code, amount, invoiceId, order, ...refusal }: OutboxFailed) {
  const names = [refusal.ticket_number, amount === undefined ? null : formatCurrency(amount)]
  const known = [...names, refusal.customer_name].filter(Boolean).join(", ")
  const now =
    kind === "payment:process" && invoiceId !== undefined
      ? await readTicketNews(invoiceId, amount)
      : undefined
  const reason = `${refusal.reason.replace(/\.$/, "")}.`
  const advice =
    code === OTHER_BOOKS
      ? `${reason} Queda en este equipo y se enviará si vuelven los datos de antes.`
      : order
        ? `${reason} La operación fue revertida; sus productos están otra vez en el carrito.`
        : now?.news
          ? `${now.news}${now.isOpen ? "" : " Lo que recibiste está de más en la caja."}`
          : `${reason} La operación fue revertida; vuelve a registrarla.`
  const items = refusal.items ?? now?.ticket.lines ?? []
  const content = items.length > 0 ? ` ${contentOf(items)}` : ""
  return `No se pudo sincronizar ${LABELS[kind]} pendiente${known && ` (${known})`}: ${advice}${content}`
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

/** A morning may bring twenty refusals, one by one. Each is kept until its message has been closed. */
async function tell(refusal: OutboxFailed) {
  unread.push(refusal)
  if (isTelling) return
  isTelling = true
  while (unread.length > 0) {
    const told = unread.splice(0, MOST_AT_ONCE)
    const text = (await Promise.all(told.map(explain))).join("\n\n")
    await bridge().dialog.alert(text, "error", "Sincronización fallida")
    for (const { id } of told) await bridge().outbox.confirmRefusal(id)
  }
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
