/*
 * Validates the lines of a cart and derives the order's items and totals from them. Zod drops keys
 * that the schema doesn't list, so a line's other fields don't reach the items.
 */
import { z } from "zod"
import type { OrderItem } from "../../../common/sales/orders.ts"
import { computeCartTotals } from "../cart/cart-totals.ts"

/**
 * `satisfies` makes a field that is added to `OrderItem` a type error until it is listed here.
 */
const lineSchema = z
  .object({
    item_id: z.int(),
    name: z.string(),
    cost: z.number(),
    price: z.number(),
    quantity: z.number(),
    total: z.number(),
    profit: z.number(),
    margin: z.number(),
    price_mode: z.enum(["fixed", "manual"]),
    price_position: z.int().nullable(),
    note: z.string().nullable().default(null),
  } satisfies Record<keyof OrderItem, unknown>)
  .superRefine(({ name, quantity, price }, { addIssue }) => {
    // Zero is refused as a quantity but allowed as a price.
    if (quantity <= 0) addIssue(`${name}: la cantidad debe ser mayor a cero`)
    if (price < 0) addIssue(`${name}: el precio no puede ser negativo`)
  })

/** Turns the cart's lines into an order's items and its four totals. */
export const saleSchema = z.array(lineSchema).transform((items) => ({
  items,
  ...computeCartTotals(items),
}))
