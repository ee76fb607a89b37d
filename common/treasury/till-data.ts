import type { ProductType } from "../enumerations.ts"

/** What a till loads when it opens and keeps at hand while it sells. */

export interface PosCatalogItem {
  id: number
  name: string
  product_type: ProductType
  parent_id: number | null
  packaging_id: number | null
  /** As the customer would count it, in the unit that is sold. */
  stock: number
  cost: number
  bar_code: string
  sku_code: string
  description: string | null
  packaging: { id: number; name: string; value: number; is_auto: boolean } | null
  prices: { id: number; sale_price: number; profit: number; margin: number }[]
  parent: { id: number; name: string; stock: number; cost: number } | null
}

export interface PosCustomer {
  id: number
  name: string
  /** Empty when none is known. */
  address: string
  advance_balance: number
  /** Neither the cloud service nor an older server sends these two. */
  phone?: string | null
  is_archived?: boolean
}

/** A bank that takes transfers at the till. */
export interface PosPaymentBank {
  id: number
  name: string
}

/** A text for each part of the shop that a till works with. It changes when something in that part does. */
export interface ShopVersions {
  /** The products with their prices, but not how many there are. */
  catalogue?: string
  stock?: string
  customers?: string
  banks?: string
  settings?: string
  /** The cash in the drawers, and their bases. */
  registers?: string
}

/** What a sale changes of a product at the till: its stock, and that of its base. */
export type PosStock = [id: number, stock: number, parentStock: number | null]
