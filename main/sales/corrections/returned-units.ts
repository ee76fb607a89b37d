import { sql } from "kysely"
import { Decimal, roundQuantity } from "../../../common/amounts.ts"
import type { Tx } from "../../database/data-source.ts"
import { readStockUnits, type StockLine, type StockUnits } from "../stock/stock-units.ts"
import { readNoteLines, readSoldLines } from "../tickets/consolidated-invoice.ts"

type Returned = Pick<StockLine, "item_id" | "quantity">

/** Takes a quantity of a product out of the lots, oldest first, and answers the pieces. */
function takeFromLots(lots: StockLine[], { item_id, quantity }: Returned): StockLine[] {
  const pieces: StockLine[] = []
  let wanted = quantity
  for (const lot of lots) {
    const taken = lot.item_id === item_id ? Math.min(lot.quantity, wanted) : 0
    if (taken <= 0) continue
    pieces.push({ ...lot, quantity: taken })
    lot.quantity = roundQuantity(new Decimal(lot.quantity).minus(taken))
    wanted = roundQuantity(new Decimal(wanted).minus(taken))
  }
  return pieces
}

/**
 * The combos that left as themselves with this sale or its edits, and so became combos later: a combo's own stock never
 * moves. Their lines have no recipe, nor do those of combos from before recipes were kept.
 */
async function readLaterCombos(tx: Tx, saleId: number): Promise<Set<number>> {
  const { rows } = await sql<{ id: number }>`
    select products.id from inventory_movements join products on products.id = product_id
    where product_type = 'COMBO' and (
      reference_type = 'sale_invoice' and reference_id = ${saleId}
      or reference_type = 'credit_note' and reference_id = any(array(
        select id from credit_notes where original_invoice_id = ${saleId})))`.execute(tx)
  return new Set(rows.map((row) => row.id))
}

/**
 * What comes back to stock with these goods of a sale. An edit may have added to a product after its packaging or
 * recipe changed: each lot then returns by the units that it left with, not by those of the product's first line.
 */
export async function readReturnedUnits(
  tx: Tx,
  saleId: number,
  goods: readonly Returned[],
): Promise<StockUnits> {
  if (goods.length === 0) return new Map()
  const lots: StockLine[] = await readSoldLines(tx, saleId)
  for (const line of await readNoteLines(tx, saleId)) {
    if (line.note_type === "DEBIT") lots.push(line)
    else takeFromLots(lots, line)
  }
  const laterCombos = await readLaterCombos(tx, saleId)
  const itself = ({ item_id, packaging_value }: StockLine) =>
    laterCombos.has(item_id) ? [{ component_product_id: item_id, quantity: packaging_value ?? 1 }] : null
  return readStockUnits(
    tx,
    goods
      .flatMap((line) => takeFromLots(lots, line))
      .map((lot) => ({ ...lot, combo_recipe: lot.combo_recipe ?? itself(lot) })),
  )
}
