/*
 * Builds the till's list from four queries that run side by side. Their rows are grouped into maps
 * by product, and `toItem` looks into these maps to turn a product row into an entry, with
 * `stockOf` working out its stock. The list has two levels: products without a parent, and the
 * children directly under them.
 */
import { computeComboStock } from "../../common/catalogue/recipes.ts"
import { computeChildStockDisplay, computeStockDisplay } from "../../common/catalogue/units.ts"
import type { PosCatalogItem } from "../../common/treasury/till-data.ts"
import { getDataSource } from "../database/data-source.ts"

/** Each relation apart, oldest products first: a join would send every product once for each price. */
const readCatalogue = (source = getDataSource()) =>
  Promise.all([
    source
      .selectFrom("products")
      .select(["id", "name", "product_type", "parent_id", "packaging_id", "stock", "cost"])
      .select(["bar_code", "sku_code", "description", "show_in_pos"])
      .where("archived", "=", false)
      .orderBy("created_at")
      .orderBy("id")
      .execute(),
    source
      .selectFrom("product_prices")
      .select(["id", "product_id", "sale_price", "profit", "margin"])
      .orderBy("id")
      .execute(),
    source.selectFrom("packagings").select(["id", "name", "value", "is_auto"]).execute(),
    source
      .selectFrom("combo_components")
      .innerJoin("products", "products.id", "component_product_id")
      .select(["combo_product_id", "quantity", "products.stock as component_stock"])
      .where("products.archived", "=", false)
      .execute(),
  ])

/** What the till sells: the newest base first, each followed by its presentations. A hidden base leaves them alone. */
export async function listPosItems(): Promise<PosCatalogItem[]> {
  const [products, prices, packagings, recipeLines] = await readCatalogue()
  type Product = (typeof products)[number]
  // Bases gather under the key null. A child whose parent is archived stays under an id that no
  // base here has, so it doesn't reach the list.
  const byParent = Map.groupBy(products, (product) => product.parent_id)
  const pricesOf = Map.groupBy(prices, (price) => price.product_id)
  const recipeOf = Map.groupBy(recipeLines, (line) => line.combo_product_id)
  // The key may be null because a product can lack a packaging: that lookup finds nothing, and the
  // units stay undefined.
  const packagingOf = new Map<number | null, PosCatalogItem["packaging"]>(
    packagings.map((one) => [one.id, one]),
  )

  // The parent is looked at before the type, so a child is reckoned from its parent's stock and
  // its own, even if it is a COMBO. For a combo without a parent the stock column plays no part:
  // its recipe lines decide, and without any the list is empty.
  function stockOf({ id, product_type, stock, packaging_id }: Product, parent?: Product): number {
    const units = packagingOf.get(packaging_id)?.value
    if (parent) return computeChildStockDisplay(parent.stock, stock, units)
    return product_type === "COMBO"
      ? computeComboStock(recipeOf.get(id) ?? [])
      : computeStockDisplay(stock, units)
  }

  const toItem = (product: Product, parent?: Product): PosCatalogItem => ({
    id: product.id,
    name: product.name,
    product_type: product.product_type,
    parent_id: product.parent_id,
    packaging_id: product.packaging_id,
    stock: stockOf(product, parent),
    cost: product.cost,
    bar_code: product.bar_code ?? "",
    sku_code: product.sku_code ?? "",
    description: product.description,
    packaging: packagingOf.get(product.packaging_id) ?? null,
    prices: (pricesOf.get(product.id) ?? []).map(({ id, sale_price, profit, margin }) => ({
      id,
      sale_price,
      profit,
      margin,
    })),
    parent: parent ? { id: parent.id, name: parent.name, stock: parent.stock, cost: parent.cost } : null,
  })

  // Just the bases are reversed; children keep the order of the query, oldest first. Bases A and
  // B, read in that order, where B has the children b1 and b2, come out as B, b1, b2, A.
  return (byParent.get(null) ?? [])
    .toReversed()
    .flatMap((base) => [
      ...(base.show_in_pos ? [toItem(base)] : []),
      ...(byParent.get(base.id) ?? [])
        .filter((child) => child.show_in_pos)
        .map((child) => toItem(child, base)),
    ])
}
