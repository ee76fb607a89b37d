import { sql } from "kysely"
import {
  dueAtForPeriod,
  expectedCompletedPeriods,
  isCalendarUnit,
  periodsCoveredBy,
} from "../../../common/treasury/period-math.ts"
import { type Migration, run } from "../migration.ts"
import type { FixedExpense } from "../tables.ts"

interface Numbered extends Pick<FixedExpense, "id" | "period_unit" | "period_quantity" | "start_date"> {
  last: number
  first_due: Date
  last_due: Date
}

/**
 * By how many the numbers of its periods are ahead of what its present schedule counts; below zero, behind; null while
 * they have always had the same length. Until now nobody wrote it down, but the periods tell. Without it, three months
 * that have become weeks would be owed again.
 */
export const AddNumbersAheadToFixedExpenses1793500000000: Migration = {
  async up(tx) {
    await run(tx, "alter table fixed_expenses add numbers_ahead integer")
    const { rows } = await sql<Numbered>`
      select expense.id, period_unit, period_quantity, start_date,
        max(period_number) as last, min(due_at) as first_due, max(due_at) as last_due
      from fixed_expenses expense join fixed_expense_periods on fixed_expense_id = expense.id
      group by expense.id`.execute(tx)
    for (const expense of rows.filter(hadOtherLength)) {
      const ahead = expense.last - periodsCoveredBy(expense, expense.last_due)
      await sql`update fixed_expenses set numbers_ahead = ${ahead} where id = ${expense.id}`.execute(tx)
    }
  },
  down: (tx) => run(tx, "alter table fixed_expenses drop numbers_ahead"),
}

/**
 * All that the schedule counts was stored: if it counts more now, periods became shorter. If it counts less, they became
 * longer, or only the start was moved: then they lie as far apart as ever.
 */
function hadOtherLength({ last, first_due, last_due, ...expense }: Numbered): boolean {
  const counted = expectedCompletedPeriods(expense, last_due)
  const sinceFirst = expectedCompletedPeriods({ ...expense, start_date: first_due }, last_due)
  return counted > last || (counted < last && sinceFirst !== last - 1) || !isCut(expense, first_due)
}

/** The calendar's cuts stay where they are when the start moves, so what fell due between them had another length. */
const isCut = (expense: Pick<Numbered, "period_unit" | "period_quantity">, due: Date) =>
  !isCalendarUnit(expense.period_unit) ||
  +dueAtForPeriod({ ...expense, start_date: new Date(+due - 1) }, 1) === +due
