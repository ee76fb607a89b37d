import type { OrderCreateRequest } from "../../../common/sales/orders.ts"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import type { PostAction } from "../post-action/post-action-store.ts"
import { usePaymentStore } from "./payment-store.ts"

interface SavedOrder {
  id: number
  number: string
  order: Pick<OrderCreateRequest, "total" | "items">
  customer: PosCustomer | null
}

/** The first thing that follows a saved order, new or edited. */
export const chargeOrderAction = ({ id, number, order, customer }: SavedOrder): PostAction => ({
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
})
