import { sql } from "kysely"
import { type DataSource, getDataSource, type Tx } from "../database/data-source.ts"
import type { Row } from "./whole-rows.ts"

/** How to get back to the shop that an import has dropped. */
export interface WayBack {
  /** The archive that holds it; null when there was no shop yet. */
  snapshot: string | null
  /** No archive holds the list of the archives. */
  backupLog: Row[]
  /** How far the ids had come: what a till remembers must never meet another row. */
  givenIds: Row[]
}

const UNDEFINED_TABLE = "42P01"

export const whenNoTable =
  <Value>(value: Value) =>
  (error: { code?: string }) =>
    error.code === UNDEFINED_TABLE ? value : Promise.reject(error)

/** It lies in the database itself, so that it comes with the very drop and goes with the very commit that mends it. */
export const noteWayBack = (tx: Tx, { snapshot, backupLog, givenIds }: WayBack) =>
  sql`
    create table unfinished_import as
    select ${snapshot}::text as snapshot, ${JSON.stringify(backupLog)}::json as "backupLog",
      ${JSON.stringify(givenIds)}::json as "givenIds"`.execute(tx)

export const forgetWayBack = (source: DataSource) =>
  sql`drop table if exists unfinished_import`.execute(source)

/** There is one from the moment in which an import drops the shop until the new one, or the old one, is whole. */
export async function readWayBack(): Promise<WayBack | undefined> {
  const found = sql<WayBack>`select * from unfinished_import`.execute(getDataSource())
  return (await found.catch(whenNoTable(undefined)))?.rows[0]
}
