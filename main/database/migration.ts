import { sql } from "kysely"
import type { Tx } from "./data-source.ts"

/** One step of the schema's history. Once released it never changes: a later step corrects it. */
export interface Migration {
  up(tx: Tx): Promise<void>
  down(tx: Tx): Promise<void>
}

/** A migration of plain SQL; each side may hold several statements. */
export function plainSql(up: string, down: string): Migration {
  return { up: (tx) => run(tx, up), down: (tx) => run(tx, down) }
}

export async function run(tx: Tx, statements: string): Promise<void> {
  await sql.raw(statements).execute(tx)
}

/**
 * Gives an enum type a new list of values. The columns pass through text, so that what is stored survives:
 * rewrite the rows that hold a value before it goes.
 */
export function rebuildEnum(
  type: string,
  columns: readonly `${string}.${string}`[],
  values: string[],
): string {
  const alter = (target: string) =>
    columns
      .map((name) => name.split("."))
      .map(
        ([table, column]) =>
          `alter table ${table} alter ${column} type ${target} using ${column}::${target};`,
      )
      .join("\n")
  const list = values.map((value) => `'${value}'`).join(", ")
  return `${alter("text")} drop type ${type}; create type ${type} as enum (${list}); ${alter(type)}`
}
