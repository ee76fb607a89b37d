import { DatabaseSync } from "node:sqlite"
import type { Stored } from "./conversions.ts"

export type LegacyRow = Record<string, Stored>

/** Any file opens, and an empty one is even a sound database: only a query tells whether this is a shop. */
export function openLegacyFile(path: string): DatabaseSync {
  const sqlite = new DatabaseSync(path, { readOnly: true })
  try {
    const verdict = sqlite.prepare("pragma quick_check(1)").get()?.quick_check
    if (verdict !== "ok") throw new Error(String(verdict))
    if (!tableExists(sqlite, "users")) throw new Error("no tiene una tabla users")
    return sqlite
  } catch (error) {
    sqlite.close()
    throw error
  }
}

/** None for a table that the file lacks. */
export const columnsOf = (sqlite: DatabaseSync, table: string): string[] =>
  sqlite
    .prepare("select name from pragma_table_info(?)")
    .all(table)
    .map(({ name }) => String(name))

export const tableExists = (sqlite: DatabaseSync, table: string): boolean =>
  columnsOf(sqlite, table).length > 0

export const countLegacyRows = (sqlite: DatabaseSync, table: string): number =>
  tableExists(sqlite, table)
    ? Number(sqlite.prepare(`select count(*) as count from "${table}"`).get()?.count)
    : 0

/** Those who have an address to sign in with; none in the file of another program. */
export function ownersIn(sqlite: DatabaseSync): { id: number; email: string; password: string | null }[] {
  const columns = columnsOf(sqlite, "users")
  if (!["id", "type", "email", "password"].every((column) => columns.includes(column))) return []
  return sqlite
    .prepare("select id, email, password from users where type = 'owner' and email like '%_@_%' order by id")
    .all() as ReturnType<typeof ownersIn>
}

/** A presentation can be older than its base. Those that descend from no base come last; the depth ends a circle. */
const PARENTS_FIRST = `
  with recursive family (id, depth) as (
    select id, 0 from products where parent_id is null
    union select child.id, depth + 1 from products child join family on child.parent_id = family.id where depth < 100)
  select products.* from products left join (select id, min(depth) as depth from family group by id) place using (id)
  order by place.depth nulls last, id`

/** By id, one row at a time; none of a table that the file lacks. */
export function readAll(sqlite: DatabaseSync, table: string): IteratorObject<LegacyRow> {
  const columns = columnsOf(sqlite, table)
  if (columns.length === 0) return [].values()
  const query =
    table === "products" && columns.includes("parent_id")
      ? PARENTS_FIRST
      : `select * from "${table}" order by id`
  return sqlite.prepare(query).iterate() as IteratorObject<LegacyRow>
}
