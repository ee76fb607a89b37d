import type { ProductType } from "../enumerations.ts"
import type { ComboRecipeEntry } from "../sales/combo-recipe.ts"
import type { NormalizedProduct } from "./products.ts"

/** What the product forms save. An update that leaves out `stock` or `cost` keeps the stored one. */
export interface ProductPayload
  extends Pick<
    NormalizedProduct,
    "tax_rate_id" | "catalog_visible" | "catalog_out_of_stock" | "use_parent_image"
  > {
  name: string
  /** Of one package; a combo's always comes from its recipe. */
  cost?: number
  /** In minimum units. */
  stock?: number
  /** The stock that `stock` was made from: what was sold or came in since stays. Left out, `stock` is set as it is. */
  seen_stock?: number
  sku_code?: string | null
  bar_code?: string | null
  description?: string | null
  product_type?: ProductType
  parent_id?: number | null
  packaging_id?: number | null
  /** A variable weight or amount, in place of `packaging_id`. */
  packaging_value?: number | null
  category_id?: number | null
  show_in_pos?: boolean
  is_purchasable?: boolean
  prices: PayloadPrice[]
  components?: ComboRecipeEntry[]
  /** The `updated_at` that the form has read: the server refuses another one. Left out, nothing is compared. */
  made_for?: string
}

/** A level that comes back with its id keeps its row, and with it its history. */
export interface PayloadPrice {
  id?: number | null
  sale_price: number
  profit?: number
  margin?: number
}

export interface ProductCreateReply {
  id: number
  name: string
  created_by: string
  created_at: string
}

export interface ProductUpdateReply {
  id: number
  name: string
  updated_by: string
  updated_at: string
}

export interface DuplicateReply extends ProductCreateReply {
  source_id: number
}

/** A simple product that a purchase brings for the first time. */
export interface QuickProductPayload {
  name: string
  /** Of one package. */
  cost: number
  packaging_id: number | null
  bar_code?: string | null
  /** Of one package. Without it the product isn't for sale yet. */
  sale_price?: number | null
}

export interface PackagingPayload {
  name: string
  value: number
}

/** One row of a spreadsheet. What it leaves out stays as it is stored. */
export interface ProductImportItem {
  name: string
  product_type: "SIMPLE"
  prices: PayloadPrice[]
  /** In packages of the row's packaging. */
  stock?: number
  cost?: number
  sku_code?: string
  bar_code?: string
  description?: string
  /** By name; created when there is none. */
  category?: string
  show_in_pos?: boolean
  is_purchasable?: boolean
  /** Empty makes the product a base; absent leaves it what it is. */
  base_name?: string
  packaging?: PackagingPayload
}

export interface BulkImportResult {
  created: number
  updated: number
  /** Rows that changed nothing. */
  skipped: number
  conflicts: { name: string; reason: string }[]
}
