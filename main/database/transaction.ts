import { getDataSource, type Tx } from "./data-source.ts"

const DEADLOCK = "40P01"
const SERIALIZATION_FAILURE = "40001"
const ATTEMPTS = 3

/**
 * Runs one unit of work whole or not at all. What the database ends for a deadlock or a serialisation
 * failure runs again from the start, so the work must not touch anything outside the transaction.
 */
export async function inTransaction<T>(work: (tx: Tx) => Promise<T>): Promise<T> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await getDataSource().transaction().execute(work)
    } catch (error) {
      const code = (error as { code?: unknown } | null)?.code
      if (attempt === ATTEMPTS || (code !== DEADLOCK && code !== SERIALIZATION_FAILURE)) throw error
    }
  }
}
