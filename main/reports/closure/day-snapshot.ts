import { sql } from "kysely"
import type { DayText } from "../../../common/business-day.ts"
import type { Tx } from "../../database/data-source.ts"
import { withPreparedStatements } from "../../database/prepared-statements.ts"
import { inSnapshot } from "../../database/transaction.ts"
import { type Bounds, parseDateRange } from "../../service-access/rest/date-range.ts"

/**
 * A day has few rows, and each finds its relatives by key. Left to itself the database takes such look-ups for
 * dearer than they are and reads whole tables instead, which costs more with every year. The plan is then the same
 * for every day, and making it takes as long as running it: each connection makes it once.
 */
const BY_KEY = sql`
  set local enable_seqscan = off; set local enable_bitmapscan = off;
  set local enable_hashjoin = off; set local enable_mergejoin = off;
  set local jit = off; set local plan_cache_mode = force_generic_plan`

type Read<T> = (tx: Tx, bounds: Bounds) => Promise<T>

/** Reads those business days, at a cost that does not depend on how many came before them. */
export const inDaysSnapshot = <T>(from: DayText, to: DayText, read: Read<T>): Promise<T> =>
  inSnapshot(async (tx) => {
    await BY_KEY.execute(tx)
    return withPreparedStatements(() => read(tx, parseDateRange(from, to)))
  })

export const inDaySnapshot = <T>(day: DayText, read: Read<T>) => inDaysSnapshot(day, day, read)
