import { sql } from "kysely"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import {
  dueAtForPeriod,
  expectedCompletedPeriods,
  numbersAheadNow,
  type OwedPeriods,
} from "../../../common/treasury/period-math.ts"
import { type DataSource, getDataSource, type Tx } from "../../database/data-source.ts"
import { besideClaim } from "../../database/request-claim.ts"
import { isRestoreInProgress } from "../../database/restore-flag.ts"
import { lockRow } from "../../database/row-locks.ts"
import { raiseAlerts } from "../../database/shop/raise-alerts.ts"
import type { FixedExpense } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { slicesOf } from "./slices.ts"

const SYNC_COOLDOWN_MS = 60_000

interface SyncOutcome {
  processedExpenses: number
  createdPeriods: number
  skipped: boolean
}

let lastSyncAt = Number.NEGATIVE_INFINITY
let latestRun: Promise<unknown> = Promise.resolve()

/** Creates the periods that have come due, each with its alert. Runs take turns, so none repeats another's work. */
export async function syncDuePeriods(now = new Date(), { force = false } = {}): Promise<SyncOutcome> {
  const rested = Math.abs(Date.now() - lastSyncAt) >= SYNC_COOLDOWN_MS
  if (!(force || rested) || isRestoreInProgress()) {
    return { processedExpenses: 0, createdPeriods: 0, skipped: true }
  }
  lastSyncAt = Date.now()
  const run = latestRun.then(() => besideClaim(() => syncAll(now)))
  // Its failure is its caller's to report; the next run only waits for its end.
  latestRun = run.catch(() => {})
  return run
}

/** For the lists, which are worth reading even when their newest periods are late. */
export async function syncDuePeriodsSafe(): Promise<void> {
  await syncDuePeriods().catch((error) => console.error("[syncDuePeriods] fallo:", error))
}

async function syncAll(now: Date): Promise<SyncOutcome> {
  const expenses = await getDataSource()
    .selectFrom("fixed_expenses")
    .selectAll()
    .where("is_archived", "=", false)
    .execute()
  const owed = new Map(
    (await selectOwedPeriods(getDataSource()).execute()).map((periods) => [
      periods.fixed_expense_id,
      periods,
    ]),
  )
  let createdPeriods = 0
  for (const expense of expenses) {
    try {
      for (const periods of slicesOf(await findMissingPeriods(expense, owed.get(expense.id), now))) {
        createdPeriods += await inTransaction((tx) => persistMissingPeriods(tx, expense, periods))
      }
    } catch (error) {
      console.error(
        `[syncDuePeriods] fallo en gasto ${expense.id} (${expense.name}):`,
        (error as Error).message,
      )
    }
  }
  return { processedExpenses: expenses.length, createdPeriods, skipped: false }
}

interface DuePeriod {
  number: number
  dueAt: Date
}

/** Of each expense that has owed any. */
export const selectOwedPeriods = (source: DataSource | Tx) =>
  source
    .selectFrom("fixed_expense_periods")
    .select(({ fn }) => [
      "fixed_expense_id",
      fn.max("period_number").as("last"),
      fn.min("due_at").as("firstDue"),
      fn.max("due_at").as("lastDue"),
    ])
    .groupBy("fixed_expense_id")

async function findMissingPeriods(
  expense: FixedExpense,
  owed: OwedPeriods | undefined,
  now: Date,
): Promise<DuePeriod[]> {
  const { id } = expense
  const ahead = owed ? numbersAheadNow(expense, owed) : 0
  const { rows } = await sql<{ number: number }>`
    select generate_series(1, ${expectedCompletedPeriods(expense, now) + ahead}::integer) as number
    except select period_number from fixed_expense_periods where fixed_expense_id = ${id}
    order by number`.execute(getDataSource())
  return rows.map(({ number }) => ({ number, dueAt: dueAtForPeriod(expense, number - ahead) }))
}

const signatureFor = (expenseId: number, number: number) => `FIXED_EXPENSE_DUE:${expenseId}:${number}`

async function persistMissingPeriods(tx: Tx, expense: FixedExpense, missing: DuePeriod[]): Promise<number> {
  const { id, name, amount } = expense
  // Whoever changed it since it was read starts a run of their own; an archived one owes nothing more.
  const current = await lockRow(tx, "fixed_expenses", id)
  if (current?.updated_at.getTime() !== expense.updated_at.getTime()) return 0
  const numbers = missing.map(({ number }) => number)
  const dueDates = missing.map(({ dueAt }) => dueAt.toISOString())
  const { rows: periods } = await sql<{ id: number; period_number: number; due_at: Date }>`
    insert into fixed_expense_periods (fixed_expense_id, period_number, due_at, amount, paid_amount, balance)
    select ${id}, number, due_at, ${amount}, 0, ${amount}
    from unnest(${numbers}::integer[], ${dueDates}::timestamptz[]) as due (number, due_at)
    on conflict (fixed_expense_id, period_number) do nothing
    returning id, period_number, due_at`.execute(tx)

  const message = `Se cumplió un periodo de "${name}". Pago a realizar: ${formatCurrency(amount)}.`
  const alertIds = await raiseAlerts(
    tx,
    periods.map(({ period_number, due_at }) => ({
      type: "FIXED_EXPENSE_DUE",
      signature: signatureFor(id, period_number),
      triggeredAt: due_at,
      payload: { message, fixed_expense_id: id, fixed_expense_name: name, period_number, amount, due_at },
    })),
  )
  await sql`
    update fixed_expense_periods period set alert_id = link.alert_id
    from unnest(${periods.map((period) => period.id)}::integer[], ${alertIds}::integer[]) as link (id, alert_id)
    where period.id = link.id`.execute(tx)
  return periods.length
}
