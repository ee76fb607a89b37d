/*
 * Fills in a whole catalogue product from the few fields that a test cares about. Fields worked
 * out from others, such as stock_display and the prices, follow the given cost, stock and
 * packaging; what the test gives is spread last and wins.
 */
import { calculatePriceFields } from "../../common/catalogue/price-levels.ts"
import type { NormalizedProduct } from "../../common/catalogue/products.ts"

/** A product as the catalogue lists it, for tests without a database. `salePrices` become its levels. */
export function productRecord(
  id: number,
  name: string,
  { salePrices = [1000], ...given }: Partial<NormalizedProduct> & { salePrices?: number[] } = {},
): NormalizedProduct {
  // A stock of 20 in a packaging of 10 shows as 2. Price ids come from the product's: product 3
  // has 30, 31 and so on, unique up to ten levels.
  const { cost = 800, stock = 20, packaging = null, category = null } = given
  return {
    ...{
      id,
      name,
      bar_code: null,
      sku_code: null,
      description: null,
      product_type: "SIMPLE",
      parent_id: null,
    },
    ...{ cost, stock, stock_display: stock / (packaging?.value ?? 1), components: null },
    ...{ packaging, packaging_id: packaging?.id ?? null, category, category_id: category?.id ?? null },
    ...{ show_in_pos: true, is_purchasable: false, archived: false, last_purchase_date: null },
    ...{ created_by: "Marcela Ríos", updated_by: null },
    ...{ created_at: "2025-03-05T15:00:00.000Z", updated_at: "2025-03-05T15:00:00.000Z" },
    prices: salePrices.map((sale_price, index) => ({
      id: id * 10 + index,
      sale_price,
      ...calculatePriceFields(sale_price, cost),
    })),
    ...given,
  }
}
