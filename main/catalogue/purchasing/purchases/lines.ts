import { sql } from "kysely"
import { BusinessError } from "../../../../common/business-error.ts"
import type { PurchaseTotals } from "../../../../common/purchasing/lines.ts"
import type { Tx } from "../../../database/data-source.ts"
import type { Product, Purchase, PurchaseLine } from "../../../database/tables.ts"
import type { SentLine } from "./requests.ts"

/** In the order of their writing. */
export const readLines = (tx: Tx, purchaseIds: readonly number[]): Promise<PurchaseLine[]> =>
  tx
    .selectFrom("purchase_lines")
    .selectAll()
    .where("purchase_id", "=", sql<number>`any(${purchaseIds}::integer[])`)
    .orderBy("id")
    .execute()

export const productIdsOf = (lines: readonly { product_id: number }[]): number[] => [
  ...new Set(lines.map((line) => line.product_id)),
]

const notAvailable = (name: string) =>
  new BusinessError(`El producto "${name}" no es un producto simple disponible`)

export const isBase = (product: Product): boolean =>
  product.product_type === "SIMPLE" && product.parent_id === null

/** A product may have become a combo or a presentation since its line was written, and stock on those is never seen. */
export function assertHoldStock(lines: readonly { product_id: number }[], locked: Map<number, Product>) {
  for (const { product_id } of lines) {
    const product = locked.get(product_id)
    if (product && !isBase(product)) throw notAvailable(product.name)
  }
}

/**
 * Holds the lines against the catalogue, and gives each the product that it names. A line for a presentation becomes
 * one for its base, where the stock lies: its `unit_qty` counts minimum units already. What an edited purchase holds
 * may have been archived since, and stays: a mistyped price would be owed for good.
 */
export async function validateLines(
  tx: Tx,
  lines: readonly SentLine[],
  held: readonly { product_id: number }[] = [],
) {
  const ids = productIdsOf(lines)
  const rows = await tx
    .selectFrom("products as product")
    .leftJoin("products as base", "base.id", "product.parent_id")
    .select([
      "product.id",
      "product.name",
      "product.packaging_id",
      "product.product_type",
      "product.archived",
    ])
    .select(["base.id as baseId", "base.archived as isBaseArchived"])
    .where("product.id", "=", sql<number>`any(${ids}::integer[])`)
    .execute()
  if (rows.length < ids.length) throw new BusinessError("Uno o más productos no existen")
  const products = new Map(rows.map((row) => [row.id, row]))
  const heldIds = new Set(productIdsOf(held))
  return lines.map((line) => {
    const product = products.get(line.product_id)!
    const isArchived = product.archived || product.isBaseArchived
    if (product.product_type !== "SIMPLE" || (isArchived && !heldIds.has(product.id))) {
      throw notAvailable(product.name)
    }
    return { line: { ...line, product_id: product.baseId ?? product.id }, product }
  })
}

export function assertSomethingOwed({ total }: Pick<PurchaseTotals, "total">): void {
  if (total <= 0) throw new BusinessError("El total de la compra debe ser mayor a cero")
}

/** In one statement, however many they are. Answers them as their columns hold them. */
export async function insertLines(
  tx: Tx,
  purchase: Pick<Purchase, "id" | "supplier_id">,
  lines: readonly (SentLine & { name: string })[],
): Promise<PurchaseLine[]> {
  const columns = sql.join(Object.keys(lines[0]!).map((column) => sql.ref(column)))
  const { rows } = await sql<PurchaseLine>`
    insert into purchase_lines (purchase_id, supplier_id, ${columns})
    select ${purchase.id}, ${purchase.supplier_id}, ${columns}
    from json_populate_recordset(null::purchase_lines, ${JSON.stringify(lines)})
    returning *`.execute(tx)
  return rows
}
