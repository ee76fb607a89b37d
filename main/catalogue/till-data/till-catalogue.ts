import type { PosCatalogItem, PosStock } from "../../../common/treasury/till-data.ts"
import { getDataSource } from "../../database/data-source.ts"
import { displayStockOf, loadRelations, loadStockRelations } from "../products/product-reads.ts"

/** What the till sells: the newest base first, each followed by its presentations, which a hidden base leaves. */
export async function listPosItems(): Promise<PosCatalogItem[]> {
  const products = await getDataSource()
    .selectFrom("products")
    .select(["id", "name", "product_type", "parent_id", "packaging_id", "stock", "cost"])
    .select(["bar_code", "sku_code", "description", "show_in_pos"])
    .where("archived", "=", false)
    .orderBy("created_at")
    .orderBy("id")
    .execute()
  const relations = await loadRelations(getDataSource(), products)

  type Product = (typeof products)[number]
  const toItem = (product: Product, parent?: Product): PosCatalogItem => ({
    id: product.id,
    name: product.name,
    product_type: product.product_type,
    parent_id: product.parent_id,
    packaging_id: product.packaging_id,
    stock: displayStockOf(product, relations, parent?.stock ?? null),
    cost: product.cost,
    bar_code: product.bar_code ?? "",
    sku_code: product.sku_code ?? "",
    description: product.description,
    packaging: relations.packagings.get(product.packaging_id ?? 0) ?? null,
    prices: relations.prices.get(product.id) ?? [],
    parent: parent ? { id: parent.id, name: parent.name, stock: parent.stock, cost: parent.cost } : null,
  })

  const byParent = Map.groupBy(products, (product) => product.parent_id)
  return (byParent.get(null) ?? [])
    .toReversed()
    .flatMap((base) => [
      ...(base.show_in_pos ? [toItem(base)] : []),
      ...(byParent.get(base.id) ?? [])
        .filter((child) => child.show_in_pos)
        .map((child) => toItem(child, base)),
    ])
}

/** A till reads this each minute while others sell. It is twenty times shorter than the catalogue. */
export async function listPosStock(): Promise<PosStock[]> {
  const products = await getDataSource()
    .selectFrom("products")
    .select(["id", "product_type", "parent_id", "packaging_id", "stock"])
    .where("archived", "=", false)
    .execute()
  const relations = await loadStockRelations(getDataSource(), products)
  const stocks = new Map(products.map(({ id, stock }) => [id, stock]))
  return products.map((product) => {
    const parentStock = stocks.get(product.parent_id ?? 0) ?? null
    return [product.id, displayStockOf(product, relations, parentStock), parentStock]
  })
}
