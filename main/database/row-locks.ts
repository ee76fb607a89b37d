import { type Selectable, sql } from "kysely"
import type { Tx } from "./data-source.ts"
import type { Database } from "./tables.ts"

/**
 * Everybody locks in this order, and inside each table by ascending id: two operations then wait for one
 * another instead of ending in a deadlock. The claim of an idempotency key comes before all of them.
 */
const LOCK_ORDER = [
  "sale_invoices",
  "purchases",
  "expenses",
  "fixed_expenses",
  "fixed_expense_periods",
  "deliveries",
  "sale_payments",
  "sale_credits",
  "purchase_credits",
  "carrier_credits",
  "customers",
  "ticket_settings",
  "products",
  "cash_register",
  "banks",
  "wallets",
  "suppliers",
] as const satisfies (keyof Database)[]

export type LockableTable = (typeof LOCK_ORDER)[number]

/** What each running transaction holds, to tell a wrong order before it becomes a rare deadlock. */
const held = new WeakMap<Tx, { rank: number; rows: Set<string> }>()

/**
 * Locks the rows until the transaction ends and reads them as they stand now, by ascending id.
 * Ids that don't exist are simply absent from the answer.
 */
export async function lockRows<T extends LockableTable>(
  tx: Tx,
  table: T,
  ids: Iterable<number>,
): Promise<Selectable<Database[T]>[]> {
  const wanted = [...new Set(ids)]
  if (wanted.length === 0) return []
  noteLocks(tx, table, wanted)
  const rows = await tx
    .selectFrom(table as "products")
    .selectAll()
    .where("id", "=", sql<number>`any(${wanted}::integer[])`)
    .orderBy("id")
    // No writer changes a key, so rows that only refer to these need not wait.
    .forNoKeyUpdate()
    .execute()
  return rows as unknown as Selectable<Database[T]>[]
}

export async function lockRow<T extends LockableTable>(
  tx: Tx,
  table: T,
  id: number,
): Promise<Selectable<Database[T]> | undefined> {
  return (await lockRows(tx, table, [id]))[0]
}

/** For writers whose own UPDATE takes the lock. */
export function noteLocks(tx: Tx, table: LockableTable, ids: number[]): void {
  const mine = held.get(tx) ?? { rank: -1, rows: new Set<string>() }
  held.set(tx, mine)
  const fresh = ids.filter((id) => !mine.rows.has(`${table}:${id}`))
  const rank = LOCK_ORDER.indexOf(table)
  if (fresh.length > 0 && rank < mine.rank) {
    const message = `${table} is locked after ${LOCK_ORDER[mine.rank]}: this order can end in a deadlock`
    if (process.env.VITEST) throw new Error(message)
    console.error(`[DB] ${message}`)
  }
  for (const id of fresh) mine.rows.add(`${table}:${id}`)
  mine.rank = Math.max(mine.rank, rank)
}
