import type { DatabaseSync } from "node:sqlite"
import { sql } from "kysely"
import type { DomainResult } from "../../../common/integrations/legacy-import.ts"
import { getDataSource } from "../../database/data-source.ts"
import { insertionOf, leapAhead, type Row } from "../whole-rows.ts"
import type { Domain } from "./domains.ts"
import { columnsOf, countLegacyRows, type LegacyRow, readAll } from "./legacy-file.ts"

const BATCH = 1000

export const log = (line: string) => console.log(`[import] ${line}`)

/**
 * Writes one table's rows under their own ids, but for the tickets, which follow those that were sold here before. A
 * row that fails is counted and logged, and stops no other.
 */
export async function importDomain(
  sqlite: DatabaseSync,
  domain: Domain,
  lastTicketId: number,
): Promise<DomainResult> {
  const { name: table } = domain
  const found = countLegacyRows(sqlite, table)
  log(`Migrando ${table}... (${found} registros)`)
  const save = writerOf(domain, columnsOf(sqlite, table), lastTicketId)
  let failed = 0
  for (const batch of batchesOf(readAll(sqlite, table))) {
    await save(batch).catch(async () => {
      // Nothing of the batch was written: one by one it shows which rows are at fault.
      for (const row of batch) {
        await save([row]).catch((error: Error) => {
          failed++
          log(`  ERROR ${table} id=${row.id}: ${error.message}`)
        })
      }
    })
  }
  await leapAhead(getDataSource(), table)
  log(`${table}: ${found - failed}/${found} migrados`)
  return { table, found, migrated: found - failed, failed }
}

/** A column that the file lacks is left to its default; of two rows with one id the later stays. */
function writerOf({ name, columns, derived }: Domain, legacyColumns: string[], lastTicketId: number) {
  const ticketColumns = ["invoice_id", "original_invoice_id", ...(name === "sale_invoices" ? ["id"] : [])]
  const read = Object.entries(columns).filter(([column]) => legacyColumns.includes(column))
  const written = [...read.map(([column]) => column), ...Object.keys(derived)]
  const overwrite = sql.join(written.map((column) => sql`${sql.id(column)} = ${sql.id("excluded", column)}`))

  function convert(legacy: LegacyRow): Row {
    const row: Row = {}
    for (const [column, conversion] of read) row[column] = conversion(legacy[column] ?? null)
    for (const column of ticketColumns) if (row[column]) row[column] = Number(row[column]) + lastTicketId
    for (const [column, derive] of Object.entries(derived)) row[column] = derive(row)
    return row
  }

  return async (rows: LegacyRow[]) => {
    await sql`${insertionOf(name, written, rows.map(convert))} on conflict (id) do update set ${overwrite}`.execute(
      getDataSource(),
    )
  }
}

function* batchesOf(rows: Iterable<LegacyRow>): Generator<LegacyRow[]> {
  const batch: LegacyRow[] = []
  for (const row of rows) if (batch.push(row) === BATCH) yield batch.splice(0)
  if (batch.length > 0) yield batch
}
