/*
 * Changes product stock and writes an audit row for each change. One entry point moves many
 * products in one direction, for sales and their returns; the other moves a single product by a
 * signed amount. Both lock the product rows first, work out the stock before and after in memory,
 * and hand the result to one shared writer. The locks must last until that write, because it
 * stores the computed stock as it is and does not add to what the row holds.
 */
import { sql } from "kysely"
import { Decimal, roundQuantity } from "../../common/amounts.ts"
import { BusinessError } from "../../common/business-error.ts"
import type { InventoryMovementReason } from "../../common/enumerations.ts"
import { INSUFFICIENT_STOCK } from "../../common/refusal-codes.ts"
import { isStrictInventoryEnabled } from "../access/business-settings.ts"
import type { Tx } from "../database/data-source.ts"
import { lockRow, lockRows } from "../database/row-locks.ts"
import type { StockUnits } from "./stock-units.ts"

/**
 * Carries a code besides the text, so that a caller can recognize a shortage without reading the
 * message.
 */
class InsufficientStockError extends BusinessError {
  constructor(productName: string, available: Decimal.Value, required: Decimal.Value) {
    super(`Stock insuficiente para ${productName}: disponible ${available}, requerido ${required}.`, {
      code: INSUFFICIENT_STOCK,
    })
  }
}

/**
 * What the audit row says about the cause of a movement. Missing optional texts are stored as
 * null, and a null actor leaves both author columns null.
 */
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
  // A return is never refused, even when the stock stays below zero after it.
  const mayRefuse = direction === "DEDUCT" && !context.overrideStock
  const holders = new Map((await lockRows(tx, "products", deltas.keys())).map((row) => [row.id, row]))

  const changes: StockChange[] = []
  let short: { name: string; stock: number; units: number } | undefined
  for (const [productId, exact] of deltas) {
    // Rounded before use, so that the stock and the audit row agree. An amount such as 0.00004
    // becomes 0 and leaves no trace.
    const units = roundQuantity(exact)
    if (units === 0) continue
    const holder = holders.get(productId)
    if (!holder) throw notLocked(productId)
    // Taking 26.5 from 100 gives 73.5; returning 12 then gives 85.5.
    const after = roundQuantity(new Decimal(holder.stock).plus(direction === "DEDUCT" ? -units : units))
    if (after < 0) short ??= { ...holder, units }
    changes.push({ productId, before: holder.stock, after })
  }
  // The setting is read only when something is short and may be refused. The error names the first
  // short product, and as nothing has been written yet, the whole set is refused together.
  if (short && mayRefuse && (await isStrictInventoryEnabled(tx))) {
    throw new InsufficientStockError(short.name, short.stock, short.units)
  }
  await writeStockChanges(tx, changes, context)
}

export interface StockChangeRequest {
  productId: number
  /** Signed, in minimum units. */
  delta: Decimal.Value
  /** Stop at 0 instead of refusing to go below. */
  clampOnUnderflow?: boolean
  underflowError?: string
}

/** Changes the stock of one product, as purchases and the product form do. */
export async function applyStockChangeWithLog(
  tx: Tx,
  { productId, delta, clampOnUnderflow, underflowError }: StockChangeRequest,
  context: StockMovementContext,
): Promise<{ stockBefore: number; stockAfter: number; appliedDelta: number }> {
  const change = roundQuantity(delta)
  // Returns before the product is read, so the zeros mean that nothing changed, not that the stock
  // is 0.
  if (change === 0) return { stockBefore: 0, stockAfter: 0, appliedDelta: 0 }
  const product = await lockRow(tx, "products", productId)
  if (!product) throw notLocked(productId)
  const before = product.stock
  let after = roundQuantity(new Decimal(before).plus(change))
  // Only a decrease can be refused or clamped. Adding 2 to a stock of -5 gives -3 and is accepted.
  if (change < 0 && after < 0) {
    if (!clampOnUnderflow) {
      throw new BusinessError(
        underflowError ??
          `Stock insuficiente para ${product.name}: disponible ${before}, intento de descontar ${-change}.`,
      )
    }
    // From a stock already below zero this raises it: -3 changed by -2 ends at 0, an applied
    // change of +3.
    after = 0
  }
  await writeStockChanges(tx, [{ productId, before, after }], context)
  // The applied change can differ from the one asked for: 10 changed by -15 ends at 0 and answers
  // -10.
  return {
    stockBefore: before,
    stockAfter: after,
    appliedDelta: roundQuantity(new Decimal(after).minus(before)),
  }
}

const notLocked = (productId: number) =>
  new BusinessError(`No se pudo lockear el producto #${productId} para ajustar inventario.`)

interface StockChange {
  productId: number
  before: number
  after: number
}

/** Stores the new stocks and their audit rows in one statement. */
async function writeStockChanges(
  tx: Tx,
  changes: StockChange[],
  context: StockMovementContext,
): Promise<void> {
  // A clamp at 0 can leave the stock as it was; such a change gets no audit row.
  const real = changes.filter(({ before, after }) => before !== after)
  if (real.length === 0) return
  // Builds one array per column, all in the same order, so that unnest puts each product back
  // together with its own figures.
  const column = (name: keyof StockChange) => real.map((change) => change[name])
  // PostgreSQL runs the update in the with clause although the insert never reads from it. There
  // must be one change per product, since an update joined to two rows for the same product
  // applies only one of them. Quantity is stored without a sign; the direction carries it.
  await sql`
    with change (id, before, after) as (
      select * from unnest(${column("productId")}::int[], ${column("before")}::numeric[], ${column("after")}::numeric[])
    ), stored as (
      update products set stock = change.after from change where products.id = change.id
    )
    insert into inventory_movements (product_id, direction, quantity, stock_before, stock_after, reason,
      reference_type, reference_id, reference_code, description, created_by, created_by_id)
    select id, case when after > before then 'IN' else 'OUT' end, abs(after - before), before, after, ${context.reason},
      ${context.referenceType}, ${context.referenceId}, ${context.referenceCode ?? null}, ${context.description ?? null},
      ${context.actor?.full_name ?? null}, ${context.actor?.user_id ?? null}
    from change`.execute(tx)
}
