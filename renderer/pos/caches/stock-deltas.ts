import { Decimal } from "../../../common/amounts.ts"
import { toMinimalStock, toPackageStock } from "../../../common/catalogue/units.ts"
import type { OrderItem } from "../../../common/sales/orders.ts"
import type { PosCatalogItem } from "../../../common/treasury/till-data.ts"

// A row shows its stock in its own packages, a presentation's `parent` holds minimum units.
// Everything here is counted in minimum units.

export type SaleLine = Pick<OrderItem, "item_id" | "quantity">

/** Units by the id of the product that holds the stock. */
export type StockDeltas = Map<number, Decimal>

/** Whose stock a line consumes, how much there is of it and how much the line takes. */
function resolveStockDelta(line: SaleLine, product: PosCatalogItem) {
  const perPackage = product.packaging?.value
  const units = toMinimalStock(line.quantity, perPackage)
  return product.parent_id && product.parent
    ? { targetId: product.parent_id, available: product.parent.stock, units }
    : { targetId: product.id, available: toMinimalStock(product.stock, perPackage), units }
}

function resolveLines(items: readonly PosCatalogItem[], lines: readonly SaleLine[]) {
  const byId = new Map(items.map((item) => [item.id, item]))
  return lines.flatMap((line) => {
    const product = byId.get(line.item_id)
    return product ? [resolveStockDelta(line, product)] : []
  })
}

function sumByTarget(targets: ReturnType<typeof resolveLines>): StockDeltas {
  const deltas: StockDeltas = new Map()
  for (const { targetId, units } of targets) {
    deltas.set(targetId, new Decimal(units).plus(deltas.get(targetId) ?? 0))
  }
  return deltas
}

/** Lines whose product is not in the catalogue are left out. */
export const computeStockDeltaMap = (items: readonly PosCatalogItem[], lines: readonly SaleLine[]) =>
  sumByTarget(resolveLines(items, lines))

/** An unknown product is never covered. */
export function stockCovers(items: readonly PosCatalogItem[], lines: readonly SaleLine[]): boolean {
  const targets = resolveLines(items, lines)
  const needs = sumByTarget(targets)
  return (
    targets.length === lines.length &&
    targets.every(({ targetId, available }) => needs.get(targetId)!.lte(available))
  )
}

/** Takes the stock (−1) or gives it back (+1). Rows that it does not touch stay the same objects. */
export function applyStockDeltas(items: PosCatalogItem[], deltas: StockDeltas, sign: 1 | -1) {
  if (deltas.size === 0) return items
  const moved = (units: number, delta: Decimal) => delta.times(sign).plus(units).toNumber()
  return items.map((item) => {
    const own = deltas.get(item.id)
    if (own) {
      const perPackage = item.packaging?.value
      return {
        ...item,
        stock: toPackageStock(moved(toMinimalStock(item.stock, perPackage), own), perPackage),
      }
    }
    const ofParent = item.parent_id && deltas.get(item.parent_id)
    if (!ofParent || !item.parent) return item
    return { ...item, parent: { ...item.parent, stock: moved(item.parent.stock, ofParent) } }
  })
}
