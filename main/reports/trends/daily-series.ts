import { sql } from "kysely"
import type { DateRange } from "../../../common/formats/date-ranges.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { businessDayOf, VARIABLE_EXPENSE, within } from "../sale-terms.ts"

// Relations with one row for each `date`, of which a chart is joined.

export const everyDay = ({ from, to }: DateRange) =>
  sql`(select ${from}::date + passed as date from generate_series(0, ${to}::date - ${from}::date) passed)`

export const expensesByDay = (bounds: Bounds) => sql`(
  select ${businessDayOf(sql`created_at`)} as date, sum(amount) as expenses
  from expenses expense where ${VARIABLE_EXPENSE} and ${within(sql`created_at`, bounds)}
  group by 1
)`
