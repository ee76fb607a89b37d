import { sql } from "kysely"
import type { Tx } from "../../database/data-source.ts"
import type { Row } from "../whole-rows.ts"
import type { ArchivedTable } from "./archive-format.ts"

interface TableRestoreInfo {
  colNames: string[]
  /** The columns that refer to another row of the same table. */
  selfRefCols: string[]
  /** For the rows of an archive that is older than a column. What the database computes, such as now(), is not here. */
  notNullDefaults: Row
}

/** From the database's own catalogue: no name in a statement ever comes from an archive. */
export async function readTableInfo(tx: Tx, table: ArchivedTable): Promise<TableRestoreInfo> {
  const { rows: columns } = await sql<{ name: string; literal: string | null; refersToOwnTable: boolean }>`
    select attname as name,
      (select expression from pg_attrdef, pg_get_expr(adbin, adrelid) as expression
        where adrelid = attrelid and adnum = attnum and attnotnull and expression !~ '^[a-z_]+[(]') as literal,
      exists (select from pg_constraint
        where contype = 'f' and conrelid = attrelid and confrelid = attrelid and attnum = any (conkey)
      ) as "refersToOwnTable"
    from pg_attribute where attrelid = ${table}::regclass and attnum > 0 and not attisdropped
    order by attnum`.execute(tx)
  const literals = columns.flatMap(({ name, literal }) =>
    literal ? sql`${sql.raw(literal)} as ${sql.id(name)}` : [],
  )
  const { rows } = await sql<{ defaults: Row }>`
    select row_to_json(literals) as defaults from (select ${sql.join(literals)}) literals`.execute(tx)
  return {
    colNames: columns.map(({ name }) => name),
    selfRefCols: columns.filter((column) => column.refersToOwnTable).map(({ name }) => name),
    notNullDefaults: rows[0]!.defaults,
  }
}
