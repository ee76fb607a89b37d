import { type Expression, sql } from "kysely"
import type { DataSource, Tx } from "../../database/data-source.ts"

type NumberedColumn =
  | "sale_invoices.ticket_number"
  | "sale_invoices.sale_number"
  | "credit_notes.note_number"
  | "purchases.purchase_number"

/**
 * The highest number that the column holds under a prefix: the closing digits of every value that begins with
 * the prefix and a hyphen; 0 when there is none. It runs while the series is locked, so it steps through the
 * index from one lead text ("PED-KVR-") to the next instead of reading the documents. An imported number can
 * exceed what a series counter holds.
 */
export function highestNumber(column: NumberedColumn, prefix: string | Expression<string>) {
  const [tableName, columnName] = column.split(".") as [string, string]
  const table = sql.table(tableName)
  const text = sql.ref(columnName)
  const lead = sql`rtrim(${text}, '0123456789') collate "C"`
  const digits = sql`(substring(${text} from '[0-9]+$')::numeric)`
  // In byte order the full stop follows the hyphen: the range holds exactly what begins with "prefix-".
  const inSeries = sql`${text} ~ '[0-9]$' and ${lead} >= ${prefix} || '-' and ${lead} < ${prefix} || '.'`
  const first = sql`order by ${lead}, ${digits} desc limit 1`
  return sql<number>`(
    with recursive leads as (
      (select ${lead} as lead, ${digits} as highest from ${table} where ${inSeries} ${first})
      union all
      select following.* from leads, lateral (
        select ${lead} as lead, ${digits} as highest from ${table} where ${inSeries} and ${lead} > leads.lead ${first}
      ) following
    )
    select coalesce(max(highest), 0) from leads)`
}

export async function highestNumberUnder(
  source: DataSource | Tx,
  column: NumberedColumn,
  prefix: string,
): Promise<number> {
  const { highest } = await source
    .selectNoFrom(highestNumber(column, prefix).as("highest"))
    .executeTakeFirstOrThrow()
  return highest
}
