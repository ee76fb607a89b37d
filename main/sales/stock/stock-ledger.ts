import { sql } from "kysely"
import { Decimal, roundQuantity } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import type { InventoryMovementReason } from "../../../common/enumerations.ts"
import { INSUFFICIENT_STOCK } from "../../../common/refusal-codes.ts"
import type { Tx } from "../../database/data-source.ts"
import { lockRows, noteLocks } from "../../database/row-locks.ts"
import { IS_STRICT_INVENTORY } from "../../database/shop/business-settings.ts"
import type { Product } from "../../database/tables.ts"
import { StaleReadError } from "../../database/transaction.ts"
import type { StockUnits } from "./stock-units.ts"

export interface StockMovementContext {
  reason: InventoryMovementReason
  referenceType: string
  referenceId: number | null
  referenceCode?: string | null
  description?: string | null
  actor: { full_name: string; user_id: number } | null
}

/**
 * Takes goods out of stock, or puts them back. All products are locked at once; with strict
 * inventory nothing is taken below zero unless `overrideStock` says so.
 */
export async function adjustInventory(
  tx: Tx,
  deltas: StockUnits,
  direction: "DEDUCT" | "RETURN",
  context: StockMovementContext & { overrideStock?: boolean },
): Promise<void> {
  const sign = direction === "DEDUCT" ? -1 : 1
  const changes = new Map([...deltas].map(([id, { units }]) => [id, sign * roundQuantity(units)]))
  const changed = await writeStockChanges(tx, changes, context)
  // Either failure ends the transaction, and with it what was just written.
  if (changed.some((product) => !product.isBase && deltas.get(product.id)!.wasBase)) {
    throw new StaleReadError("Un producto de la venta acaba de cambiar. Intenta de nuevo.")
  }
  const short = changed.find((product) => product.after < 0)
  if (short?.isStrict && direction === "DEDUCT" && !context.overrideStock) {
    throw new BusinessError(
      `Stock insuficiente para ${short.name}: disponible ${short.before}, requerido ${-short.change}.`,
      { code: INSUFFICIENT_STOCK },
    )
  }
}

export interface Shortage {
  name: string
  /** This and what is wanted in minimum units. */
  stock: number
  wanted: number
}

export interface StockChangeRequest {
  productId: number
  /** Signed, in minimum units. */
  delta: Decimal.Value
  /** Stop at 0 instead of refusing to go below. */
  clampOnUnderflow?: boolean
  /** The refusal in the caller's words. */
  underflowError?: (shortage: Shortage) => string
}

interface StockChange {
  stockBefore: number
  stockAfter: number
  appliedDelta: number
}

/** Changes the stock of one product, as the product form does. */
export async function applyStockChangeWithLog(
  tx: Tx,
  request: StockChangeRequest,
  context: StockMovementContext,
): Promise<StockChange> {
  const [change] = await applyStockChangesWithLog(tx, [request], context)
  return change ?? { stockBefore: 0, stockAfter: 0, appliedDelta: 0 }
}

/** Changes the stocks of distinct products, as purchases do. A request that changes nothing gets no answer. */
export async function applyStockChangesWithLog(
  tx: Tx,
  requests: readonly StockChangeRequest[],
  context: StockMovementContext,
): Promise<StockChange[]> {
  const real = requests.filter(({ delta }) => roundQuantity(delta) !== 0)
  const ids = real.map(({ productId }) => productId)
  const products = new Map((await lockRows(tx, "products", ids)).map((product) => [product.id, product]))
  const changes = real.map((request) => weighStockChange(request, products.get(request.productId)))
  await writeStockChanges(tx, new Map(ids.map((id, place) => [id, changes[place]!.appliedDelta])), context)
  return changes
}

function weighStockChange(request: StockChangeRequest, product: Product | undefined): StockChange {
  if (!product) throw notLocked(request.productId)
  const change = roundQuantity(request.delta)
  const before = product.stock
  let after = roundQuantity(new Decimal(before).plus(change))
  if (change < 0 && after < 0) {
    if (!request.clampOnUnderflow) {
      const { name } = product
      throw new BusinessError(
        request.underflowError?.({ name, stock: before, wanted: -change }) ??
          `Stock insuficiente para ${name}: disponible ${before}, intento de descontar ${-change}.`,
      )
    }
    after = 0
  }
  const appliedDelta = roundQuantity(new Decimal(after).minus(before))
  return { stockBefore: before, stockAfter: after, appliedDelta }
}

const notLocked = (productId: number) =>
  new BusinessError(`No se pudo lockear el producto #${productId} para ajustar inventario.`)

interface ChangedStock {
  id: number
  name: string
  change: number
  before: number
  after: number
  isBase: boolean
  isStrict: boolean
}

/**
 * Locks the products by ascending id, changes their stocks and writes the audit rows, all in one statement:
 * a sale does this while every other till waits for its series. Answers in the order of the changes. A row's time is
 * that of the lock: a receipt is held against the moment at which a hand typed the cost, and may have waited for it.
 */
async function writeStockChanges(tx: Tx, changes: Map<number, number>, context: StockMovementContext) {
  const real = new Map([...changes].filter(([, change]) => change !== 0))
  if (real.size === 0) return []
  const ids = [...real.keys()]
  noteLocks(tx, "products", ids)
  const { rows } = await sql<ChangedStock>`
    with held as (
      select products.id, change, place
      from unnest(${ids}::int[], ${[...real.values()]}::numeric[]) with ordinality as wanted (id, change, place)
      join products on products.id = wanted.id
      order by products.id for no key update of products
    ), changed as (
      update products set stock = stock + change from held where products.id = held.id
      returning products.id, name, change, place, stock - change as before, stock as after,
        parent_id is null and product_type <> 'COMBO' as "isBase"
    ), logged as (
      insert into inventory_movements (product_id, direction, quantity, stock_before, stock_after, reason,
        reference_type, reference_id, reference_code, description, created_by, created_by_id, created_at)
      select id, case when change > 0 then 'IN' else 'OUT' end, abs(change), before, after, ${context.reason},
        ${context.referenceType}, ${context.referenceId}, ${context.referenceCode ?? null},
        ${context.description ?? null}, ${context.actor?.full_name ?? null}, ${context.actor?.user_id ?? null},
        clock_timestamp()
      from changed order by place
    )
    select id, name, change, before, after, "isBase", ${IS_STRICT_INVENTORY} as "isStrict"
    from changed order by place`.execute(tx)
  if (rows.length < ids.length) throw notLocked(ids.find((id, place) => rows[place]?.id !== id)!)
  return rows
}
