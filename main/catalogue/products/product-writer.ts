import { createHash } from "node:crypto"
import { sql } from "kysely"
import { DatabaseError } from "pg"
import { Decimal } from "../../../common/amounts.ts"
import { invalidInput } from "../../../common/business-error.ts"
import type { PayloadPrice } from "../../../common/catalogue/product-requests.ts"
import type { Tx } from "../../database/data-source.ts"
import type { Filled, Product } from "../../database/tables.ts"
import type { CurrentUser } from "../../identity/acting-user.ts"
import { stampOf } from "../../identity/acting-user.ts"
import { applyStockChangeWithLog } from "../../sales/stock/stock-ledger.ts"
import { recountLines } from "./line-units.ts"
import { insertPriceLevels } from "./price-levels.ts"

/** A product as it is to be stored: texts trimmed or null, figures rounded, nothing left to decide. */
export type ProductValues = Pick<
  Product,
  keyof Filled<Product, "archived" | "hash" | "updated_by" | "updated_by_id">
>

/** A base with nothing said about it but its name and cost. */
export const plainProduct = (name: string, cost: number): ProductValues => ({
  name,
  bar_code: null,
  sku_code: null,
  description: null,
  stock: 0,
  cost,
  product_type: "SIMPLE",
  parent_id: null,
  packaging_id: null,
  category_id: null,
  show_in_pos: true,
  is_purchasable: false,
})

const COMPANY = 1

/** The mark of what was last saved. Sales and receipts do not renew it. */
function generateProductHash(values: ProductValues, prices: readonly PayloadPrice[]): string {
  const { name, bar_code, sku_code, description, stock, cost, product_type } = values
  const texts = [name, bar_code, sku_code, description].map((text) => text?.trim() || null)
  const inputs = [...texts, stock, cost, product_type, prices.map((price) => price.sale_price), COMPANY]
  return createHash("sha1").update(JSON.stringify(inputs)).digest("hex")
}

/** By the database's error code: what is said of each column that it may name, and of any other. */
const CONSTRAINT_REFUSALS: Record<string, { columns: Record<string, string>; other?: string }> = {
  "23505": {
    columns: {
      name: "Ya existe un producto con este nombre.",
      bar_code: "Ya existe un producto con este código de barras.",
      sku_code: "Ya existe un producto con este código SKU.",
    },
    other: "Ya existe un producto con estos datos.",
  },
  "23503": { columns: { packaging_id: "Empaque no encontrado.", category_id: "Categoría no encontrada." } },
}

/** Names who has it, and how an archived product gives it up: no list shows that one until somebody asks for it. */
async function describeHolder(tx: Tx, column: "name" | "bar_code" | "sku_code", values: ProductValues) {
  const holder = await tx
    .selectFrom("products")
    .select(["name", "archived"])
    .where(column, "=", values[column])
    .executeTakeFirst()
  if (!holder?.archived) return holder && column !== "name" ? ` Lo tiene «${holder.name}».` : ""
  const way = column === "name" ? "cámbiale el nombre" : "quítale el código"
  return ` Lo tiene «${holder.name}», archivado: búscalo en Productos con el filtro «Activos y archivados» y ${way}.`
}

/** The database guards what is unique: asking first would leave a gap in which somebody else takes the name. */
async function refuseConflict(tx: Tx, values: ProductValues, error: unknown): Promise<never> {
  if (!(error instanceof DatabaseError)) throw error
  const { columns = {}, other } = CONSTRAINT_REFUSALS[error.code ?? ""] ?? {}
  const [column, message = other] =
    Object.entries(columns).find(
      ([column]) => error.detail?.includes(`(${column})=`) || error.constraint?.includes(column),
    ) ?? []
  if (!message) throw error
  if (column !== "name" && column !== "bar_code" && column !== "sku_code") throw invalidInput(message)
  // A failed transaction reads nothing more, and its connection is the one that is surely free.
  await sql`rollback`.execute(tx)
  throw invalidInput(message + (await describeHolder(tx, column, values)))
}

export async function createProductWithPrices(
  tx: Tx,
  values: ProductValues,
  prices: readonly PayloadPrice[],
  user: CurrentUser,
): Promise<Product> {
  if (values.stock < 0) throw invalidInput("El stock no puede ser negativo")
  const product = await tx
    .insertInto("products")
    .values({ ...values, hash: generateProductHash(values, prices), ...stampOf(user) })
    .returningAll()
    .executeTakeFirstOrThrow()
    .catch((error) => refuseConflict(tx, values, error))
  await insertPriceLevels(tx, product, prices, user)
  return product
}

/** Rewrites a product that the caller has locked. `prices` are the levels that the caller leaves it with. */
export async function applyProductUpdate(
  tx: Tx,
  stored: Product,
  values: ProductValues,
  prices: readonly PayloadPrice[],
  user: CurrentUser,
): Promise<Product> {
  const { stock, ...columns } = values
  const product = await tx
    .updateTable("products")
    .set({
      ...columns,
      hash: generateProductHash(values, prices),
      updated_by: user.full_name,
      updated_by_id: user.user_id,
      updated_at: sql`now()`,
    })
    .where("id", "=", stored.id)
    .returningAll()
    .executeTakeFirstOrThrow()
    .catch((error) => refuseConflict(tx, values, error))
  await recountLines(tx, stored, product)
  await applyStockAdjustment(tx, stored, stock, user)
  return { ...product, stock }
}

/** Stock is never simply overwritten: the difference goes through the ledger. */
const applyStockAdjustment = (tx: Tx, stored: Product, targetStock: number, user: CurrentUser) =>
  applyStockChangeWithLog(
    tx,
    { productId: stored.id, delta: new Decimal(targetStock).minus(stored.stock) },
    {
      reason: "MANUAL_ADJUSTMENT",
      referenceType: "adjustment",
      referenceId: null,
      description: `Ajuste manual desde edición de producto (${stored.stock} → ${targetStock})`,
      actor: user,
    },
  )
