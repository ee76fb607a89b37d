import type { ProductType } from "../enumerations.ts"

/**
 * A product is one of three. A base holds the stock, in minimum units, and costs per package of its own packaging.
 * A presentation (`parent_id`) sells its base's stock in another measure. A combo sells a recipe of bases.
 */
export interface NormalizedProduct extends CloudProductFields {
  id: number
  name: string
  bar_code: string | null
  sku_code: string | null
  description: string | null
  /** As stored, in minimum units; only a base's counts. */
  stock: number
  /** In the unit that is sold: packages of a base or a presentation, or combos. */
  stock_display: number
  /** Of one package. */
  cost: number
  product_type: ProductType
  parent_id: number | null
  packaging_id: number | null
  category_id: number | null
  show_in_pos: boolean
  is_purchasable: boolean
  archived: boolean
  created_by: string
  updated_by: string | null
  created_at: string
  updated_at: string
  /** Only the list looks it up. */
  last_purchase_date: string | null
  /** A combo's recipe; null for every other product. */
  components: ComboComponentView[] | null
  packaging: ProductPackaging | null
  category: { id: number; name: string } | null
  /** By ascending id; the first is the main price. */
  prices: PriceLevel[]
}

/** A product in the list that the bridge gives. */
export type LocalProductRecord = Omit<
  NormalizedProduct,
  "stock_display" | "category_id" | "category" | "is_purchasable" | "last_purchase_date" | "components"
>

/** What only the cloud service keeps of a product. */
interface CloudProductFields {
  is_shared?: boolean
  is_clone?: boolean
  tax_rate_id?: number | null
  catalog_visible?: boolean
  catalog_out_of_stock?: boolean
  use_parent_image?: boolean
  image?: string | null
  image_url?: string | null
}

/** A VAT rate of the cloud service. */
export interface TaxRate {
  id: number
  name: string
  description: string | null
  code: string
  /** A percentage. */
  rate: number
}

export interface ProductPackaging {
  id: number
  /** Of an automatic packaging, a generated one that nobody should see. */
  name: string
  /** Minimum units in one package. */
  value: number
  is_auto: boolean
}

export interface PriceLevel {
  id: number
  sale_price: number
  profit: number
  /** The profit as a percentage of the sale price. */
  margin: number
  /** This and the tax come from the cloud service only. */
  iva_percentage?: number
  tax_amount?: number
}

export interface ComboComponentView {
  component_product_id: number
  name: string
  /** Minimum units of the component in one combo. */
  quantity: number
  /** What the line adds to the combo's cost. */
  cost: number
  packaging: Omit<ProductPackaging, "is_auto"> | null
  component_stock: number
}

/** A product among those of a packaging or a category. */
export interface ProductSummaryRow
  extends Pick<
    NormalizedProduct,
    "id" | "name" | "sku_code" | "bar_code" | "stock" | "cost" | "parent_id" | "packaging_id"
  > {
  parent: { id: number; name: string } | null
  packaging: { id: number; name: string } | null
}

export interface PackagingRow {
  id: number
  name: string
  value: number
  is_archived: boolean
  created_at: string
}

export interface CategoryRow {
  id: number
  name: string
  is_archived: boolean
  created_at: string
  /** From the cloud service only. */
  catalog_visible?: boolean
}
