import { diffStockTotals, type LineUnits } from "../../../../common/purchasing/lines.ts"
import type { Tx } from "../../../database/data-source.ts"
import type { Purchase } from "../../../database/tables.ts"
import { getCurrentUser } from "../../../identity/acting-user.ts"
import { applyStockChangesWithLog } from "../../../sales/stock/stock-ledger.ts"

const FORCE_IT = "Active force_stock_adjustment para clampear a 0."

const REASONS = {
  PURCHASE_RECEIVE: { heading: "Recepción compra", refusal: undefined },
  PURCHASE_EDIT: {
    heading: "Edición compra",
    refusal: "No se puede editar: stock insuficiente del producto en compra",
  },
  PURCHASE_ARCHIVE: {
    heading: "Archivado de compra",
    refusal: "No se puede archivar: stock insuficiente para revertir la compra",
  },
}

interface StockMove {
  /** The lines whose units are in stock, and those whose units shall be. */
  from: readonly LineUnits[]
  to: readonly LineUnits[]
  /** Stop at 0 where the goods that must leave are gone. */
  force?: boolean
}

/** One movement for each product whose units differ. */
export async function moveStock(
  tx: Tx,
  { id, purchase_number }: Purchase,
  reason: keyof typeof REASONS,
  { from, to, force }: StockMove,
): Promise<void> {
  const { heading, refusal } = REASONS[reason]
  const underflowError = refusal && `${refusal} ${purchase_number}. ${FORCE_IT}`
  await applyStockChangesWithLog(
    tx,
    diffStockTotals(from, to).map((change) => ({ ...change, clampOnUnderflow: force, underflowError })),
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
