/*
 * Turns a catalogue row into the product that the till's screens share, and holds the rules by
 * which they judge it: whether it can be picked, what to say if not, and which badge it wears.
 * Missing codes become empty strings and a missing picture null, so readers test for those alone.
 */
import type { PosCatalogItem } from "../../../common/treasury/till-data.ts"

/** A product as the till's screens pass it around. The first price is the one it sells at by default. */
export interface POSProduct extends Omit<PosCatalogItem, "packaging_id" | "prices"> {
  image_url: string | null
  prices: { sale_price: number; profit: number; margin: number }[]
}

/** Only the cloud service keeps pictures. */
export const mapPosProductToProduct = (row: PosCatalogItem & { image_url?: string | null }): POSProduct => ({
  id: row.id,
  name: row.name,
  stock: row.stock,
  cost: row.cost,
  bar_code: row.bar_code || "",
  sku_code: row.sku_code || "",
  parent_id: row.parent_id,
  product_type: row.product_type,
  packaging: row.packaging,
  parent: row.parent,
  image_url: row.image_url ?? null,
  description: row.description ?? null,
  prices: row.prices.map(({ sale_price, profit, margin }) => ({ sale_price, profit, margin })),
})

/**
 * Codes are not asked for: a name and one price are enough.
 */
export const isProductValid = (product: POSProduct) => product.name !== "" && product.prices.length > 0

/**
 * The first gap wins: with neither codes nor prices, it tells of the codes.
 */
export function getProductValidationMessage(product: POSProduct): string | undefined {
  if (!product.name) return "Falta nombre del producto"
  if (!product.bar_code && !product.sku_code) return "Falta código de barras o SKU"
  if (product.prices.length === 0) return "Sin lista de precios"
}

/**
 * COMBO is tested first, so a combo with a parent_id is still a combo.
 */
export function getProductBadge(product: POSProduct) {
  if (product.product_type === "COMBO") return { kind: "combo", label: "Combo", tone: "info" } as const
  if (product.parent_id) return { kind: "presentation", label: "Presentación", tone: "due" } as const
  return { kind: "base", label: "Base", tone: "primary" } as const
}
