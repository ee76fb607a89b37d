import { sql } from "kysely"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { FixedExpenseView } from "../../../common/treasury/fixed-expenses.ts"
import { dueAtForPeriod, expectedCompletedPeriods } from "../../../common/treasury/period-math.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { besideClaim } from "../../database/request-claim.ts"
import { isRestoreInProgress } from "../../database/restore-flag.ts"
import { raiseAlerts } from "../../database/shop/raise-alerts.ts"
import type { FixedExpense, FixedExpensePeriod } from "../../database/tables.ts"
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
  let createdPeriods = 0
  for (const expense of expenses) {
    try {
      for (const periods of slicesOf(await findMissingPeriods(expense, now))) {
        createdPeriods += await inTransaction((tx) => persistMissingPeriods(tx, expense, periods))
      }
      await inTransaction(async (tx) => raiseDueAlerts(tx, expense, await endOpenedAhead(tx, expense, now)))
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

async function findMissingPeriods(expense: FixedExpense, now: Date): Promise<DuePeriod[]> {
  const { last, ahead } = await findNumbering(expense)
  const [from, to] = [ahead > 0 ? last + 1 : 1, expectedCompletedPeriods(expense, now) + ahead]
  const { rows } = await sql<{ number: number }>`
    select generate_series(${from}::integer, ${to}::integer) as number
    except select period_number from fixed_expense_periods where fixed_expense_id = ${expense.id}
    order by number`.execute(getDataSource())
  return rows.map(({ number }) => ({ number, dueAt: dueAtForPeriod(expense, number - ahead) }))
}

/** The period that is running, for whoever pays it before it ends. */
export async function findRunningPeriod(view: FixedExpenseView): Promise<DuePeriod> {
  const expense = { ...view, start_date: new Date(view.start_date) }
  const now = new Date()
  const { ahead } = await findNumbering(expense)
  const { ended } = await getDataSource()
    .selectFrom("fixed_expense_periods")
    .select(({ fn }) => fn.max("period_number").as("ended"))
    .where("fixed_expense_id", "=", expense.id)
    .where("due_at", "<=", now)
    .executeTakeFirstOrThrow()
  const number = Math.max(expectedCompletedPeriods(expense, now) + ahead, ended ?? 0) + 1
  return { number, dueAt: dueAtForPeriod(expense, number - ahead) }
}

/**
 * An expense that went from days to months has a hundred periods where its months count three: its numbers are
 * `ahead`, and the next month goes on from the last one. Where only the start was moved, what fell due before counts
 * as the first periods, or a week would be owed twice.
 */
async function findNumbering(
  expense: Pick<FixedExpense, "id" | "period_unit" | "period_quantity" | "start_date">,
): Promise<{ last: number; ahead: number }> {
  const { last, firstDue, lastDue } = await getDataSource()
    .selectFrom("fixed_expense_periods")
    .select(({ fn }) => [
      fn.max("period_number").as("last"),
      fn.min("due_at").as("firstDue"),
      fn.max("due_at").as("lastDue"),
    ])
    .where("fixed_expense_id", "=", expense.id)
    .executeTakeFirstOrThrow()
  if (!last) return { last: 0, ahead: 0 }
  const sinceFirst = expectedCompletedPeriods({ ...expense, start_date: firstDue }, lastDue)
  const wereShorter = sinceFirst < last - 1
  const ahead = wereShorter ? Math.max(0, last - expectedCompletedPeriods(expense, lastDue)) : 0
  return { last, ahead }
}

type OwedPeriod = Pick<FixedExpensePeriod, "id" | "period_number" | "due_at" | "balance">

const signatureFor = (expenseId: number, number: number) => `FIXED_EXPENSE_DUE:${expenseId}:${number}`

async function persistMissingPeriods(tx: Tx, expense: FixedExpense, missing: DuePeriod[]): Promise<number> {
  const { id, amount } = expense
  const numbers = missing.map(({ number }) => number)
  const dueDates = missing.map(({ dueAt }) => dueAt.toISOString())
  const { rows: periods } = await sql<OwedPeriod>`
    insert into fixed_expense_periods (fixed_expense_id, period_number, due_at, amount, paid_amount, balance)
    select ${id}, number, due_at, ${amount}, 0, ${amount}
    from unnest(${numbers}::integer[], ${dueDates}::timestamptz[]) as due (number, due_at)
    on conflict (fixed_expense_id, period_number) do nothing
    returning id, period_number, due_at, balance`.execute(tx)
  await raiseDueAlerts(tx, expense, periods)
  return periods.length
}

/**
 * Opened by a payment before they ended: what that left is owed now. Where it was taken back, the amount may have been
 * corrected since.
 */
async function endOpenedAhead(tx: Tx, { id, amount }: FixedExpense, now: Date): Promise<OwedPeriod[]> {
  const { rows } = await sql<OwedPeriod>`
    update fixed_expense_periods set
      amount = case paid_amount when 0 then ${amount} else amount end,
      balance = case paid_amount when 0 then ${amount} else balance end
    where fixed_expense_id = ${id} and alert_id is null and balance > 0 and due_at <= ${now} and created_at < due_at
    returning id, period_number, due_at, balance`.execute(tx)
  return rows
}

async function raiseDueAlerts(tx: Tx, { id, name }: FixedExpense, periods: OwedPeriod[]): Promise<void> {
  const alertIds = await raiseAlerts(
    tx,
    periods.map(({ period_number, due_at, balance: amount }) => ({
      type: "FIXED_EXPENSE_DUE",
      signature: signatureFor(id, period_number),
      triggeredAt: due_at,
      payload: {
        message: `Se cumplió un periodo de "${name}". Pago a realizar: ${formatCurrency(amount)}.`,
        ...{ fixed_expense_id: id, fixed_expense_name: name, period_number, amount, due_at },
      },
    })),
  )
  await sql`
    update fixed_expense_periods period set alert_id = link.alert_id
    from unnest(${periods.map((period) => period.id)}::integer[], ${alertIds}::integer[]) as link (id, alert_id)
    where period.id = link.id`.execute(tx)
}
