import { getDataSource, type Tx } from "./data-source.ts"
import { forgetPreparedStatements, STALE_STATEMENT, withPreparedStatements } from "./prepared-statements.ts"
import { claiming } from "./request-claim.ts"
import { asWrite } from "./restore-flag.ts"

const DEADLOCK = "40P01"
const SERIALIZATION_FAILURE = "40001"
const ATTEMPTS = 3

/** Thrown by work that finds, once it holds a row, that what it had read of it is no longer so: it runs again. */
export class StaleReadError extends Error {
  readonly code = SERIALIZATION_FAILURE
}

/**
 * Runs one unit of work whole or not at all. What the database ends for a deadlock or a serialisation
 * failure runs again from the start, so the work must not touch anything outside the transaction.
 */
export const inTransaction = <T>(work: (tx: Tx) => Promise<T>): Promise<T> =>
  claiming(async (claim) => {
    const claimedWork = async (tx: Tx) => {
      await claim?.(tx)
      return work(tx)
    }
    for (let attempt = 1; ; attempt++) {
      try {
        return await asWrite(() => getDataSource().transaction().execute(claimedWork))
      } catch (error) {
        const code = (error as { code?: unknown } | null)?.code
        if (attempt === ATTEMPTS || (code !== DEADLOCK && code !== SERIALIZATION_FAILURE)) throw error
      }
    }
  })

/** `inTransaction` for the work of every minute of the day, which finds all its rows by key: it is planned once. */
export function inPreparedTransaction<T>(work: (tx: Tx) => Promise<T>): Promise<T> {
  const run = () => withPreparedStatements(() => inTransaction(work))
  return run().catch((error) => {
    if (error?.code !== STALE_STATEMENT) throw error
    forgetPreparedStatements()
    return run()
  })
}

/** For reads that must agree with each other: all see the database as it stood at the first, and none can write. */
export const inSnapshot = <T>(work: (tx: Tx) => Promise<T>): Promise<T> =>
  getDataSource().transaction().setIsolationLevel("repeatable read").setAccessMode("read only").execute(work)
