import type { PriceMode } from "../enumerations.ts"
import type { OrderTableFields } from "./restaurant.ts"

/** A line of a cart as the till sends it. */
export interface OrderItem {
  item_id: number
  name: string
  cost: number
  price: number
  /** In the unit of the product sold: a presentation counts in its own packages. */
  quantity: number
  total: number
  profit: number
  /** Percent of the line's total. */
  margin: number
  price_mode: PriceMode
  /** Which of the product's price levels, when one was chosen. */
  price_position?: number | null
  note?: string | null
}

export interface OrderCreateRequest extends OrderTableFields {
  items: OrderItem[]
  total: number
  cost: number
  profit: number
  margin: number
  customer_id?: number | null
  customer_name?: string | null
  /** Made once for each cart and sent again with every retry. */
  client_operation_id?: string | null
}

export interface OrderOutcome {
  invoice_id: number
  ticket_number: string
}
