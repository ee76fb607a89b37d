import { sql } from "kysely"
import { Decimal } from "../../../../common/amounts.ts"
import { formatNumber } from "../../../../common/formats/numbers.ts"
import { diffStockTotals, type LineUnits, unitsByProduct } from "../../../../common/purchasing/lines.ts"
import type { Tx } from "../../../database/data-source.ts"
import type { Purchase } from "../../../database/tables.ts"
import { getCurrentUser } from "../../../identity/acting-user.ts"
import { applyStockChangesWithLog, type Shortage } from "../../../sales/stock/stock-ledger.ts"

/** A receipt only adds. The others name the switch of their dialog. */
const REASONS = {
  PURCHASE_RECEIVE: { heading: "Recepción compra", refused: undefined },
  PURCHASE_EDIT: {
    heading: "Edición compra",
    refused: { verb: "editar", unless: "Forzar ajuste de inventario" },
  },
  PURCHASE_ARCHIVE: {
    heading: "Archivado de compra",
    refused: { verb: "archivar", unless: "Forzar archivado sin validar inventario" },
  },
}

interface StockMove {
  /** The lines whose units are in stock, and those whose units shall be. */
  from: readonly LineUnits[]
  to: readonly LineUnits[]
  /** Stop at 0 where the goods that must leave are gone. */
  force?: boolean
}

/**
 * How far each product's movements with this purchase are above its lines: what a forced correction could not take out
 * of stock, since it was gone. Taking that correction back brings no goods. Imported goods have no movements.
 */
async function readUnreturned(tx: Tx, purchaseId: number, lines: readonly LineUnits[]) {
  const units = unitsByProduct(lines)
  const moved = await tx
    .selectFrom("inventory_movements")
    .select(["product_id", sql<number>`sum(stock_after - stock_before)`.as("brought")])
    .where("reference_type", "=", "purchase")
    .where("reference_id", "=", purchaseId)
    .groupBy("product_id")
    .execute()
  return new Map(
    moved.map(({ product_id, brought }) => [
      product_id,
      Decimal.max(0, new Decimal(brought).minus(units.get(product_id) ?? 0)),
    ]),
  )
}

/** One movement for each product whose units differ. */
export async function moveStock(
  tx: Tx,
  { id, purchase_number }: Purchase,
  reason: keyof typeof REASONS,
  { from, to, force }: StockMove,
): Promise<void> {
  const { heading, refused } = REASONS[reason]
  const underflowError = ({ name, stock, wanted }: Shortage) =>
    `No se puede ${refused?.verb} la compra ${purchase_number}: hay que retirar ${formatNumber(wanted, 4)} de "${name}" y en inventario hay ${formatNumber(stock, 4)}. El propietario puede activar "${refused?.unless}" para dejarlo en 0.`
  const unreturned = await readUnreturned(tx, id, from)
  const changes = diffStockTotals(from, to).map(({ productId, delta }) => ({
    productId,
    delta: delta.gt(0) ? Decimal.max(0, delta.minus(unreturned.get(productId) ?? 0)) : delta,
  }))
  await applyStockChangesWithLog(
    tx,
    changes.map((change) => ({ ...change, clampOnUnderflow: force, underflowError })),
    {
      reason,
      referenceType: "purchase",
      referenceId: id,
      referenceCode: purchase_number,
      description: `${heading} ${purchase_number}`,
      actor: getCurrentUser(),
    },
  )
}
