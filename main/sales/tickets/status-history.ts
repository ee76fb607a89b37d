import { type Expression, sql } from "kysely"
import type { SaleStatusEventType } from "../../../common/enumerations.ts"
import type { SaleStatusEvent } from "../../../common/sales/status-event.ts"
import type { Tx } from "../../database/data-source.ts"
import type { SaleStatusHistory } from "../../database/tables.ts"
import { getCurrentUserOrNull } from "../../identity/acting-user.ts"

interface StatusChange {
  saleInvoiceId: number | Expression<number>
  eventType: SaleStatusEventType
  amount?: number | null | Expression<number>
  /** The acting user unless given. */
  createdBy?: string | null | Expression<string | null>
  createdAt?: Date
}

/** The statement that adds an event to a timeline, for callers that send it along with their own. */
export const insertSaleStatus = (tx: Tx, change: StatusChange) =>
  tx.insertInto("sale_status_history").values({
    sale_invoice_id: change.saleInvoiceId,
    event_type: change.eventType,
    amount: change.amount ?? null,
    created_by: change.createdBy ?? getCurrentUserOrNull()?.full_name ?? null,
    // Not the start of the transaction: it may have waited for the ticket behind one that began later.
    created_at: change.createdAt ?? sql<Date>`clock_timestamp()`,
  })

/** Adds an event to a ticket's timeline; it exists exactly when the caller's transaction commits. */
export async function recordSaleStatus(tx: Tx, change: StatusChange): Promise<void> {
  await insertSaleStatus(tx, change).execute()
}

/** The timeline, oldest first; rows of the same moment keep their order. */
export function mapStatusHistory(rows: readonly SaleStatusHistory[]): SaleStatusEvent[] {
  return rows
    .toSorted((a, b) => a.created_at.getTime() - b.created_at.getTime())
    .map((row) => ({
      eventType: row.event_type,
      amount: row.amount,
      createdBy: row.created_by,
      createdAt: row.created_at.toISOString(),
    }))
}
