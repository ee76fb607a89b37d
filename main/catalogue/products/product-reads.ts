import { notFound } from "../../../common/business-error.ts"
import type {
  ComboComponentView,
  NormalizedProduct,
  PriceLevel,
  ProductPackaging,
} from "../../../common/catalogue/products.ts"
import { computeComboStock } from "../../../common/catalogue/recipes.ts"
import { computeChildStockDisplay, computeStockDisplay } from "../../../common/catalogue/units.ts"
import { type DataSource, getDataSource } from "../../database/data-source.ts"
import { loadComboComponentsByCombo } from "./combo-recipes.ts"

export const productNotFound = () => notFound("Producto no encontrado.")

const selectProducts = (db: DataSource) =>
  db
    .selectFrom("products")
    .select(["id", "name", "bar_code", "sku_code", "description", "stock", "cost", "product_type"])
    .select(["parent_id", "packaging_id", "category_id", "show_in_pos", "is_purchasable", "archived"])
    .select(["created_by", "updated_by", "created_at", "updated_at"])

export const findProduct = (db: DataSource, id: number) =>
  selectProducts(db).where("id", "=", id).executeTakeFirst()

type ProductRow = NonNullable<Awaited<ReturnType<typeof findProduct>>>

/** What hangs on products, each kind read apart and by id: a join would multiply prices by recipe lines. */
interface Relations extends StockRelations {
  prices: Map<number, PriceLevel[]>
  categories: Map<number, { id: number; name: string }>
}

interface StockRelations {
  packagings: Map<number, ProductPackaging>
  recipes: Map<number, ComboComponentView[]>
}

const byId = <Row extends { id: number }>(rows: Row[]) => new Map(rows.map((row) => [row.id, row]))

/** The price levels of one product or of all, each product's by ascending id. */
async function loadPricesByProduct(db: DataSource, productId?: number) {
  const rows = await db
    .selectFrom("product_prices")
    .select(["id", "product_id", "sale_price", "profit", "margin"])
    .$if(productId !== undefined, (query) => query.where("product_id", "=", productId!))
    .orderBy("id")
    .execute()
  const prices = new Map<number, PriceLevel[]>()
  for (const { id, product_id, sale_price, profit, margin } of rows) {
    const level = { id, sale_price, profit, margin }
    const levels = prices.get(product_id)
    if (levels) levels.push(level)
    else prices.set(product_id, [level])
  }
  return prices
}

type Listed = Pick<ProductRow, "id" | "product_type">

/** The packagings and recipes from which the stock of presentations and combos follows. */
export async function loadStockRelations(db: DataSource, products: Listed[]): Promise<StockRelations> {
  const comboIds = products.filter((row) => row.product_type === "COMBO").map((row) => row.id)
  const [packagings, recipes] = await Promise.all([
    db.selectFrom("packagings").select(["id", "name", "value", "is_auto"]).execute().then(byId),
    loadComboComponentsByCombo(db, comboIds),
  ])
  return { packagings, recipes }
}

/** Read after the products, so that one created meanwhile is never shown without its prices. */
export async function loadRelations(db: DataSource, products: Listed[]): Promise<Relations> {
  const [ofStock, prices, categories] = await Promise.all([
    loadStockRelations(db, products),
    loadPricesByProduct(db, products.length === 1 ? products[0]!.id : undefined),
    db.selectFrom("categories").select(["id", "name"]).execute().then(byId),
  ])
  return { ...ofStock, prices, categories }
}

/** The stock in the unit that is sold: combos, packages of a base, or whole presentations. */
export function displayStockOf(
  row: Pick<ProductRow, "id" | "product_type" | "parent_id" | "packaging_id" | "stock">,
  { packagings, recipes }: StockRelations,
  parentStock: number | null,
): number {
  if (row.product_type === "COMBO") return computeComboStock(recipes.get(row.id) ?? [])
  const units = packagings.get(row.packaging_id ?? 0)?.value
  return row.parent_id === null
    ? computeStockDisplay(row.stock, units)
    : computeChildStockDisplay(parentStock, row.stock, units)
}

function normalizeProduct(
  row: ProductRow,
  relations: Relations,
  parentStock: number | null,
  lastPurchase?: Date | null,
): NormalizedProduct {
  const packaging = relations.packagings.get(row.packaging_id ?? 0) ?? null
  const components = row.product_type === "COMBO" ? (relations.recipes.get(row.id) ?? []) : null
  return {
    id: row.id,
    name: row.name,
    bar_code: row.bar_code,
    sku_code: row.sku_code,
    description: row.description,
    stock: row.stock,
    stock_display: displayStockOf(row, relations, parentStock),
    cost: row.cost,
    product_type: row.product_type,
    parent_id: row.parent_id,
    packaging_id: row.packaging_id,
    category_id: row.category_id,
    show_in_pos: row.show_in_pos,
    is_purchasable: row.is_purchasable,
    archived: row.archived,
    created_by: row.created_by,
    updated_by: row.updated_by,
    created_at: row.created_at.toISOString(),
    updated_at: row.updated_at.toISOString(),
    last_purchase_date: lastPurchase?.toISOString() ?? null,
    components,
    packaging,
    category: relations.categories.get(row.category_id ?? 0) ?? null,
    prices: relations.prices.get(row.id) ?? [],
  }
}

async function loadLastPurchaseDates(db: DataSource) {
  const rows = await db
    .selectFrom("purchase_lines")
    .innerJoin("purchases", "purchases.id", "purchase_id")
    .select(({ fn }) => ["product_id", fn.max("received_at").as("received_at")])
    .where("is_deleted", "=", false)
    .where("status", "=", "RECEIVED")
    .groupBy("product_id")
    .execute()
  return new Map(rows.map((row) => [row.product_id, row.received_at]))
}

/** Bases and combos newest first, each followed by its presentations; these go where their base goes. */
export async function listProducts({ includeArchived = false } = {}): Promise<NormalizedProduct[]> {
  const db = getDataSource()
  const rows = await selectProducts(db)
    .$if(!includeArchived, (query) => query.where("archived", "=", false))
    .orderBy("created_at", "desc")
    .orderBy("id", "desc")
    .execute()
  const [relations, lastPurchases] = await Promise.all([loadRelations(db, rows), loadLastPurchaseDates(db)])
  const families = Map.groupBy(rows, (row) => row.parent_id)
  const products: NormalizedProduct[] = []
  for (const root of families.get(null) ?? []) {
    products.push(normalizeProduct(root, relations, null, lastPurchases.get(root.id)))
    for (const child of families.get(root.id) ?? []) {
      products.push(normalizeProduct(child, relations, root.stock, lastPurchases.get(child.id)))
    }
  }
  return products
}

/** Archived or not. */
export async function getProduct(id: number): Promise<NormalizedProduct> {
  const db = getDataSource()
  const row = await findProduct(db, id)
  if (!row) throw productNotFound()
  const parent = row.parent_id === null ? undefined : await findProduct(db, row.parent_id)
  return normalizeProduct(row, await loadRelations(db, [row]), parent?.stock ?? null)
}
