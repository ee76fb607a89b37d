import { formatPesos } from "../../../common/formats/numbers.ts"
import type { OrderCreateRequest } from "../../../common/sales/orders.ts"
import type { OrderContext, OrderTableFields } from "../../../common/sales/restaurant.ts"
import { bridge } from "../../shell/bridge.ts"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import {
  isTakenMeanwhile,
  linkAgentOrderAfterCreate,
  warnQueuedAgentOrder,
} from "../agent-order/agent-order-link.ts"
import { useAfterOrderCreate, useQueuedOrderInsert } from "../caches/ticket-rows.ts"
import { usePaymentStore } from "../checkout/payment-store.ts"
import { usePOSContext } from "../pos-context.tsx"
import { type Sale, usePOSStore } from "../pos-store.ts"
import { type PostAction, usePostActionStore } from "../post-action/post-action-store.ts"
import { printOrderAction } from "../post-action/print-action.ts"
import { generateClientOperationId } from "./operation-keys.ts"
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
 * The key lies in the sale: if the session ends before the answer, the cart is given back with it, and is no second order.
 * The table is no part of the content: if the reply was lost and the cashier sends the order to another table, it is not
 * cooked twice. The ids of the cart's lines are: the next customer may order the same things.
 */
function keyOfOrder(order: OrderCreateRequest, { cart, sentAs }: Sale): string {
  const content = JSON.stringify([order, cart.map(({ id }) => id)])
  const key = sentAs?.content === content ? sentAs.key : generateClientOperationId()
  usePOSStore.setState({ sentAs: { key, content } })
  return key
}

/** Stores the cart as a new order. A refused one keeps its cart and its key, to be sent again. */
export function useSaveOrder() {
  const { focusSearchInput, searchInputRef } = usePOSContext()
  const afterOrderCreate = useAfterOrderCreate()
  const insertQueuedOrder = useQueuedOrderInsert()

  async function saveOrder(
    order: OrderCreateRequest,
    { orderContext, printOnly = false, onSaved }: SaveOptions = {},
  ) {
    // As it is now: by the time of the reply the next sale may have begun.
    const saved = usePOSStore.getState()
    const { customer, agentOrder } = saved
    const hasTypedOn = watchTyping(searchInputRef.current)
    if (agentOrder && (await isTakenMeanwhile(agentOrder))) return
    const reply = await bridge().order.create({
      ...order,
      ...buildOrderContextSaleFields(orderContext),
      client_operation_id: keyOfOrder(order, saved),
    })
    const { invoice_id: id, ticket_number: number, message } = reply
    const isStored = id && number
    if (!reply.success || !(reply.queued || isStored))
      return bridge().dialog.alert(message, "error", "Error al Guardar")

    usePOSStore.setState({ sentAs: undefined })
    saved.clearSaved(saved)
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
      insertQueuedOrder(row)
      confirm({ invoiceId: row.id, actions: [], autoCloseSeconds: QUEUED_CLOSES_AFTER_S })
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

  return saveOrder
}
