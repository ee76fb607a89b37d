import { AsyncLocalStorage } from "node:async_hooks"
import pg from "pg"
import { CONNECT_LIMIT_MS } from "./lost-database.ts"

// Parsing and planning cost the database more than running a statement that finds its rows by key. Reports
// over a range of days are left alone: for them a plan made for the values at hand is worth its price.

/** A connection keeps what it has prepared, and a list of rows makes a new text for every length. */
const MOST_STATEMENTS = 300
const MOST_VALUES = 200
/** What the database says of a prepared statement whose table has other columns now. */
export const STALE_STATEMENT = "0A000"

/** Left to itself, the database plans a look-up by a list of ids anew for each list. */
const BEGIN = "begin; set local plan_cache_mode = force_generic_plan"

const wanted = new AsyncLocalStorage<true>()
const names = new Map<string, string>()
let named = 0

/** For work that runs all day with the same few statements: each connection plans them only once. */
export const withPreparedStatements = <Result>(work: () => Result): Result => wanted.run(true, work)

/** From now on every statement is prepared anew. */
export const forgetPreparedStatements = (): void => names.clear()

function nameOf(text: string): string | undefined {
  if (!names.has(text) && names.size < MOST_STATEMENTS) names.set(text, `tendalix_${++named}`)
  return names.get(text)
}

/** Only a text without values can hold several statements, and those cannot be prepared. */
const canBePrepared = (text: string, values: unknown[] = []) =>
  values.length > 0 ? values.length <= MOST_VALUES : /^\s*select\b[^;]*$/.test(text)

export class PreparingClient extends pg.Client {
  constructor(config?: pg.ClientConfig) {
    // Given to the pool, the limit would also hold for the wait until another request gives its connection back.
    super({ ...config, connectionTimeoutMillis: CONNECT_LIMIT_MS })
  }

  // biome-ignore lint/suspicious/noExplicitAny: it stands in for each of the driver's many signatures
  override query(...given: any[]): any {
    const [text, values] = given
    if (wanted.getStore()) {
      if (text === "begin") return super.query(BEGIN).then(() => ({ rows: [] }))
      const name = canBePrepared(text, values) && nameOf(text)
      if (name) return super.query({ name, text, values })
    }
    return super.query(...(given as [string]))
  }
}
