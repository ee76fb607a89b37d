/*
 * Shapes what is told about a product's past: its sales with their summary, its purchase lines,
 * the last price of each supplier, and the changes of its cost and sale prices. The two purchase
 * views extend one base and the cost and price entries another, so a field added to a base reaches
 * both of its users. These are types only: nothing checks the data against them at run time.
 */
import type { PurchaseStatus } from "../enumerations.ts"
import type { ProductPackaging } from "./products.ts"

export interface ProductSalesHistory {
  /** Newest ticket first. */
  sales: {
    lineId: number
    invoiceId: number
    ticketNumber: string
    saleNumber: string | null
    customerName: string
    quantity: number
    price: number
    total: number
    profit: number
    margin: number
    invoiceDate: string
  }[]
  summary: {
    timesInvoiced: number
    totalQuantity: number
    totalSales: number
    totalCost: number
    totalProfit: number
    averageMargin: number
  }
}

interface PurchasedLine {
  purchase_id: number
  purchase_number: string
  invoice_date: string
  packaging_name: string | null
  packaging_qty: number
  unit_price: number
  packaging_price: number
}

export interface SupplierProductHistory {
  history: (PurchasedLine & {
    line_id: number
    invoice_number: string | null
    purchase_total: number
    purchase_status: PurchaseStatus
    line_subtotal: number
    line_total: number
  })[]
}

/** What each supplier charged last. Only bases are bought, so a presentation shows its base's. */
export interface PriceComparison {
  product: {
    id: number
    name: string
    sku_code: string | null
    packaging: Omit<ProductPackaging, "is_auto"> | null
  }
  /**
   * The id that was asked for. It differs from `product.id` when a presentation was asked for and
   * its base is shown.
   */
  requested_product_id: number
  resolved_to_parent: boolean
  suppliers: (PurchasedLine & { supplier_id: number; supplier_name: string })[]
}

export type CostEventType = "RECEIVE" | "EDIT" | "ARCHIVE"
export type CostDerivedFrom = "PURCHASE" | "PARENT" | "COMBO" | "MANUAL"

interface HistoryEntry {
  id: number
  product_id: number
  /**
   * A change need not come from a purchase: `derived_from` also knows MANUAL, for one.
   */
  purchase_id: number | null
  purchase_number: string | null
  event_type: CostEventType
  created_at: string
}

export interface CostHistoryEntry extends HistoryEntry {
  derived_from: CostDerivedFrom
  cost_before: number
  cost_after: number
  /** Null when there was no cost before. */
  change_pct: number | null
  created_by_id: number | null
}

export interface PriceHistoryEntry extends HistoryEntry {
  product_price_id: number | null
  /**
   * Required, while `product_price_id` may be null: a price entry can't stand without its cost
   * entry.
   */
  cost_history_id: number
  sale_price: number
  profit_before: number
  margin_before: number
  profit_after: number
  margin_after: number
}

/** A presentation whose cost cannot follow its base's. */
export interface SkippedChild {
  id: number
  name: string
  /**
   * Three ways to have no measure that leads from the base's cost to this one's: a usable
   * packaging value is finite and above zero.
   */
  reason: "NO_PACKAGING" | "NO_PACKAGING_VALUE" | "ZERO_PACKAGING_VALUE"
}
