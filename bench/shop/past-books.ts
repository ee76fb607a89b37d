/*
 * Holds in memory what the writers of past sales share, so that they need no reads between rows:
 * the stock of each product, the cash in each register and the number series. moveStock changes
 * the stock map and adds the matching log row in one step, which keeps the log an unbroken chain:
 * a row starts from the stock at which the product's previous row ended.
 */
import type { MovementDirection, TicketSettingType } from "../../common/enumerations.ts"
import type { InventoryMovement } from "../../main/database/tables.ts"
import type { Purchase } from "./carts.ts"
import type { Chance } from "./chance.ts"
import type { Author, Seller } from "./people.ts"
import type { RowBuffer } from "./row-buffer.ts"
import type { Shop } from "./shop.ts"

// What is kept while a shop's past is written.

export const TABLES = [
  "sale_invoices",
  "sale_invoice_lines",
  "sale_status_history",
  "sale_credits",
  "sale_payments",
  "credit_notes",
  "credit_note_lines",
  "correction_sources",
  "cash_register_log",
  "financial_movements",
  "inventory_movements",
  "operation_idempotency_keys",
] as const

export interface Books {
  shop: Shop
  chance: Chance
  rows: RowBuffer<(typeof TABLES)[number]>
  stocks: Map<number, number>
  /** What each seller's register has taken since its last close. */
  takings: Map<Seller, number>
  takeNumber: (series: TicketSettingType) => string
}

/**
 * The stamp is spread into the rows of the sale, so that they agree on author and moment.
 */
export interface Sale {
  id: number
  number: string
  total: number
  seller: Seller
  stamp: Author & { created_at: Date }
}

/**
 * The amount may be negative, as for money given back.
 */
export const addTakings = ({ takings }: Books, { seller }: Sale, amount: number) =>
  takings.set(seller, (takings.get(seller) ?? 0) + amount)

type Cause = Pick<
  InventoryMovement,
  "reason" | "reference_type" | "reference_id" | "reference_code" | "description"
>

/** What runs out is counted in again just before it is sold. */
export function moveStock(
  { rows, stocks, chance }: Books,
  sale: Sale,
  purchases: Purchase[],
  direction: MovementDirection,
  cause: Cause,
) {
  // The quantity is logged without its sign; the direction carries it.
  const move = (product_id: number, change: number, why: Cause) => {
    const stock_before = stocks.get(product_id)!
    const stock_after = stock_before + change
    stocks.set(product_id, stock_after)
    rows.add("inventory_movements", {
      product_id,
      stock_before,
      stock_after,
      quantity: Math.abs(change),
      direction: change < 0 ? "OUT" : "IN",
      ...sale.stamp,
      ...why,
    })
  }
  for (const { product, quantity } of purchases) {
    for (const { component_product_id: id, quantity: each } of product.takes) {
      // Two packs of a product that takes six of a component move twelve units of it.
      const units = quantity * each
      const stock = stocks.get(id)!
      if (direction === "OUT" && stock < units) {
        // With 3 in stock, 5 to sell and a draw of 2, this counts in 5 + 2 × 12 = 29; the stock
        // goes from 3 to 32 and, with the sale, to 27.
        const counted = units + chance.between(2, 10) * (product.byWeight ? 6000 : 12)
        move(id, counted, {
          reason: "MANUAL_ADJUSTMENT",
          reference_type: "adjustment",
          reference_id: null,
          reference_code: null,
          description: `Ajuste manual desde edición de producto (${stock} → ${stock + counted})`,
        })
      }
      move(id, direction === "OUT" ? -units : units, cause)
    }
  }
}
