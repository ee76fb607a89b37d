import { readFileSync } from "node:fs"
import { sql } from "kysely"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../tests/support/database.ts"
import { getDataSource } from "./data-source.ts"

useTestDatabase()

interface Column {
  table: string
  name: string
  type: string
  presence: string
}

/** The column types that stand in tables.ts, in the words that the database is described with below. */
function declaredColumns(): Column[] {
  const source = readFileSync(new URL("./tables.ts", import.meta.url), "utf8")
  const members = (name: string) => {
    const [, body] = new RegExp(`interface ${name} \\{\\n(.*?)\\n\\}`, "s").exec(source) ?? []
    return body!.split("\n").map((line) => line.trim().split(": ") as [string, string])
  }
  return members("Database").flatMap(([table, interfaceName]) =>
    members(interfaceName).map(([name, type]) => ({ table, name, ...readType(type) })),
  )
}

function readType(type: string): Pick<Column, "type" | "presence"> {
  const [, generated] = /^Generated<(.*)>$/.exec(type) ?? []
  const [, nullable] = /^(.*) \| null$/.exec(type) ?? []
  const [, prefix, shape] = /^(Defaulted|Nullable)?(Timestamp|Json)/.exec(type) ?? []
  return {
    type: shape ?? enumValues(generated ?? nullable ?? type),
    presence:
      generated || prefix === "Defaulted" ? "defaulted" : nullable || prefix ? "nullable" : "required",
  }
}

/** A value set reads as its values, in their order. */
function enumValues(type: string): string {
  const source = readFileSync(new URL("../../common/enumerations.ts", import.meta.url), "utf8")
  const [, union] =
    new RegExp(`export type ${type} =(.*?)\\n(?=\\n|export|/\\*\\*|$)`, "s").exec(source) ?? []
  return union ? [...union.matchAll(/"(\w+)"/g)].map(([, value]) => value).join(" ") : type
}

test("the query builder sees every column as the database has it", async () => {
  const { rows } = await sql<Column>`
    select table_name as table, column_name as name,
      case
        when is_nullable = 'YES' then 'nullable'
        when column_default is not null then 'defaulted'
        else 'required'
      end as presence,
      case
        when data_type in ('integer', 'smallint', 'bigint', 'numeric') then 'number'
        when data_type = 'boolean' then 'boolean'
        when data_type = 'timestamp with time zone' then 'Timestamp'
        when data_type = 'jsonb' then 'Json'
        when data_type = 'USER-DEFINED' then (
          select string_agg(enumlabel, ' ' order by enumsortorder) from pg_enum where enumtypid = udt_name::regtype
        )
        else 'string'
      end as type
    from information_schema.columns
    where table_schema = 'public' and table_name <> 'schema_migrations'`.execute(getDataSource())
  const stored = new Map(rows.map((column) => [`${column.table}.${column.name}`, column]))
  const declared = declaredColumns().map((column) => {
    // Columns of plain text can hold a value set too.
    const isText = stored.get(`${column.table}.${column.name}`)?.type === "string"
    return isText && !["number", "boolean"].includes(column.type) ? { ...column, type: "string" } : column
  })
  const sorted = (columns: Column[]) =>
    columns.map((column) => `${column.table}.${column.name} ${column.presence} ${column.type}`).toSorted()
  expect(sorted(declared)).toEqual(sorted(rows))
})
