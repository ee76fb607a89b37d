/*
 * Lists the numbering series and changes their prefixes. The last number shown is worked out from
 * the next one, which the ticket code supplies, so the preview follows the same count as real
 * documents. A change locks its row and updates it in one transaction, and a prefix held by
 * another series comes back as a business error.
 */
import { sql } from "kysely"
import { z } from "zod"
import { prefixSchema, type TicketSeries } from "../../../common/access/numbering.ts"
import { BusinessError, notFound } from "../../../common/business-error.ts"
import { getDataSource } from "../../database/data-source.ts"
import { lockRow } from "../../database/row-locks.ts"
import type { TicketSetting } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { refuseDuplicates } from "../../database/unique-violation.ts"
import { nextNumber } from "../../sales/tickets/ticket-numbers.ts"
import { parseBody } from "../../service-access/rest/request-values.ts"

/**
 * With prefix P1 and a next number of 2, this gives current_number 1 and next_preview "P1-2"; a
 * series not used yet shows 0. The preview reserves nothing, so a document issued in the meantime
 * can take that number.
 */
async function mapTicketSetting(series: TicketSetting): Promise<TicketSeries> {
  const { id, ticket_type, prefix } = series
  const next = await nextNumber(getDataSource(), series)
  return { id, ticket_type, prefix, current_number: next - 1, next_preview: `${prefix}-${next}` }
}

/** In the order in which a shop meets them: orders, sales, their notes, purchases, their payments. */
export async function listTicketSettings(): Promise<TicketSeries[]> {
  const series = await getDataSource()
    .selectFrom("ticket_settings")
    .selectAll()
    .orderBy("ticket_type")
    .orderBy("id")
    .execute()
  // The numbers are looked up concurrently, yet Promise.all keeps the order of the query.
  return Promise.all(series.map(mapTicketSetting))
}

const bodySchema = z.object({ prefix: prefixSchema })

/** Changes how the next documents are numbered; those already issued keep their numbers. */
export async function changePrefix(id: number | undefined, body: unknown): Promise<TicketSeries> {
  // Refuses a missing or zero id before the body is looked at; an id that matches no row is found
  // out only under the lock below.
  if (!id) throw notFound("Consecutivo no encontrado.")
  const { prefix } = parseBody(bodySchema, body, { status: 422 })
  const change = inTransaction(async (tx) => {
    // The lock makes two changes to the same series take turns, so the comparison that follows
    // sees the prefix as it stands. It doesn't cover other series, which is why a clash between
    // two of them is left to refuseDuplicates.
    const series = await lockRow(tx, "ticket_settings", id)
    if (!series) throw notFound("Consecutivo no encontrado.")
    // An unchanged prefix ends here with no update, so updated_at stays as it was.
    if (series.prefix === prefix) return series
    return tx
      .updateTable("ticket_settings")
      .set({ prefix, updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .returningAll()
      .executeTakeFirstOrThrow()
  })
  const taken = new BusinessError(`El prefijo ${prefix} ya está en uso por otro consecutivo.`)
  // The series is mapped after the transaction is over, because the mapper reads through the data
  // source and not through tx.
  return mapTicketSetting(await refuseDuplicates(change, taken))
}
