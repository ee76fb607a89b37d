import { formatPesos } from "../../../common/formats/numbers.ts"
import { NO_ANSWER } from "../../../common/refusal-codes.ts"
import type { ConsolidatedInvoice } from "../../../common/sales/consolidated-invoice.ts"
import { ORDER_CHANGED } from "../../../common/sales/edits.ts"
import { calculateLineDifferences, hasNotesOf } from "../../../common/sales/line-differences.ts"
import type { OrderCreateRequest } from "../../../common/sales/orders.ts"
import type { OrderContext, OrderTableFields } from "../../../common/sales/restaurant.ts"
import { bridge } from "../../shell/bridge.ts"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { isDone } from "../../shell/operations/is-done.ts"
import {
  isTakenMeanwhile,
  linkAgentOrderAfterCreate,
  warnQueuedAgentOrder,
} from "../agent-order/agent-order-link.ts"
import { useAfterOrderCreate, useQueuedOrderInsert } from "../caches/ticket-rows.ts"
import { usePaymentStore } from "../checkout/payment-store.ts"
import { usePOSContext } from "../pos-context.tsx"
import { type EditingTicket, type Sale, usePOSStore } from "../pos-store.ts"
import { type PostAction, usePostActionStore } from "../post-action/post-action-store.ts"
import { printOrderAction } from "../post-action/print-action.ts"
import { generateClientOperationId } from "./operation-keys.ts"
import { contentOf } from "./sale-content.ts"
import { offerToReopen } from "./save-edit.ts"
import { watchTyping } from "./typed-on.ts"

/** How a new order is saved; an edit has no use for these. */
export interface SaveOptions {
  /** The table that it goes to. */
  orderContext?: OrderContext
  /** Offers to print the order, and nothing else. */
  printOnly?: boolean
  /** The order is stored, or waits in the outbox. */
  onSaved?(): void
}

const QUEUED_CLOSES_AFTER_S = 8

/** A loose table has no salon; an order without a table names neither. */
const buildOrderContextSaleFields = (context: OrderContext | undefined): OrderTableFields =>
  context ? { table_id: context.tableId, salon_id: context.salonId } : {}

const orderRow = (
  id: number,
  ticketNumber: string,
  { total, cost, profit, margin, customer_name }: OrderCreateRequest,
  place?: OrderContext,
) => ({
  id,
  ticketType: "ORDER" as const,
  ticketNumber,
  saleNumber: null,
  total,
  cost,
  profit,
  margin,
  isCredit: false,
  creditStatus: null,
  customerName: customer_name ?? "",
  tableName: place?.tableName,
  salonName: place?.salonName,
  synced: false,
  createdAt: new Date().toISOString(),
})

/**
 * What was sent lies in the sale: if the session ends before the answer, the cart is given back with it. Until an answer
 * has come, the same order goes again under the same key, whatever has become of the cart: so it is no second one. Its
 * table is no part of it: if the cashier sends the order to another table, it is not cooked twice. A cart that has none
 * of its lines left is another sale, though the next customer may order the same things.
 */
function orderToSend(order: OrderCreateRequest, { cart, sentAs }: Sale): NonNullable<Sale["sentAs"]> {
  if (sentAs?.cart.some(({ id }) => cart.some((line) => line.id === id))) return sentAs
  const sending = { order: { ...order, client_operation_id: generateClientOperationId() }, cart }
  usePOSStore.setState({ sentAs: sending })
  return sending
}

const isSameOrder = (order: OrderCreateRequest, { client_operation_id: _key, ...sent }: OrderCreateRequest) =>
  JSON.stringify(order) === JSON.stringify(sent)

const holds = ({ lines }: ConsolidatedInvoice, { items }: OrderCreateRequest) =>
  Object.values(calculateLineDifferences(lines, items)).every((differences) => differences.length === 0) &&
  hasNotesOf(lines, items)

/** For an order that can't be edited yet: it has no number. */
const tellUnchanged = (message: string, { items }: OrderCreateRequest) =>
  bridge().dialog.alert(
    `${message} Es el pedido que ya habías enviado, sin tus últimos cambios. ${contentOf(items)} Lo que agregaste después sigue en el carrito.`,
    "warning",
    "Pedido enviado antes",
  )

/**
 * Stores the cart as a new order. A refused one keeps its cart and its key, to be sent again. If the cart was sent before
 * and has changed since, the function answers with the stored order, which still needs the cart as its edit.
 */
export function useSaveOrder() {
  const { focusSearchInput, searchInputRef } = usePOSContext()
  const afterOrderCreate = useAfterOrderCreate()
  const insertQueuedOrder = useQueuedOrderInsert()

  return async function saveOrder(
    cartOrder: OrderCreateRequest,
    saved: ReturnType<typeof usePOSStore.getState>,
    options: SaveOptions = {},
    refusedBefore?: Sale["sentAs"],
  ): Promise<EditingTicket | undefined> {
    const { orderContext, printOnly = false, onSaved } = options
    const { customer, agentOrder } = saved
    const hasTypedOn = watchTyping(searchInputRef.current)
    if (agentOrder && (await isTakenMeanwhile(agentOrder))) return
    const { order, cart } = orderToSend(cartOrder, saved)
    const hasChanged = !isSameOrder(cartOrder, order)
    const saveAnew = (refused?: Sale["sentAs"]) =>
      saveOrder(cartOrder, { ...saved, sentAs: undefined }, options, refused)
    const reply = await bridge().order.create({ ...order, ...buildOrderContextSaleFields(orderContext) })
    const { invoice_id: id, ticket_number: number, message } = reply
    const isStored = id && number
    if (!isDone(reply)) {
      if (hasChanged && reply.code !== NO_ANSWER) return saveAnew(saved.sentAs)
      // Who refuses both, for want of a right maybe, has not looked whether the first one is stored.
      if (refusedBefore && reply.code !== NO_ANSWER) usePOSStore.setState({ sentAs: refusedBefore })
      return void (await bridge().dialog.alert(message, "error", "Error al Guardar"))
    }

    if (hasChanged && isStored) {
      const { invoice, message: problem } = await bridge().tickets.getConsolidated(id)
      if (invoice?.isDeleted) return saveAnew()
      if (!invoice) return void (await bridge().dialog.alert(problem, "error", "Error al Guardar"))
      onSaved?.()
      if (agentOrder) linkAgentOrderAfterCreate(agentOrder, id)
      // Somebody else has seen it in the list and changed it: this cart knows nothing of that.
      const isKnown = holds(invoice, order) || holds(invoice, cartOrder)
      if (!isKnown) return void (await offerToReopen(id, ORDER_CHANGED))
      return invoice
    }

    saved.clearSaved(hasChanged ? { ...saved, cart } : saved)
    onSaved?.()
    const { open } = usePostActionStore.getState()
    const confirm = (ticket: { invoiceId: number; actions: PostAction[]; autoCloseSeconds?: number }) => {
      // In the dialog, the Enter of the next scanned code would choose "Cobrar Pedido", and another one would pay.
      if (hasTypedOn())
        toast.fire({ icon: "success", title: `${message} Total del Ticket: ${formatPesos(order.total)}` })
      else open({ message, total: order.total, hideNote: printOnly, onClose: focusSearchInput, ...ticket })
    }

    if (!isStored) {
      const row = orderRow(-Date.now(), "Pendiente…", order, orderContext)
      if (reply.queued) insertQueuedOrder(row)
      else afterOrderCreate(row)
      if (hasChanged) await tellUnchanged(message, order)
      else confirm({ invoiceId: row.id, actions: [], autoCloseSeconds: QUEUED_CLOSES_AFTER_S })
      if (agentOrder) warnQueuedAgentOrder(agentOrder)
      return
    }

    if (agentOrder) linkAgentOrderAfterCreate(agentOrder, id)
    afterOrderCreate(orderRow(id, number, order, orderContext))
    const charge: PostAction = {
      id: "charge",
      label: "Cobrar Pedido",
      icon: "receipt",
      action: () =>
        usePaymentStore.getState().openPaymentModal({
          selected_ticket_id: id,
          ticket_total: order.total,
          ticket_number: number,
          ...(customer && {
            customer_name: customer.name,
            customer_id: customer.id,
            customer_advance_balance: customer.advance_balance,
          }),
          sale_lines: order.items.map(({ item_id, quantity }) => ({ item_id, quantity })),
        }),
    }
    confirm({ invoiceId: id, actions: [...(printOnly ? [] : [charge]), printOrderAction(id)] })
  }
}
