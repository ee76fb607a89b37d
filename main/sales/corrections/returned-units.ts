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
  return readStockUnits(
    tx,
    goods.flatMap((line) => takeFromLots(lots, line)),
  )
}
