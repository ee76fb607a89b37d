import pg from "pg"

// A database server can die under a running application: killed, short of memory, or with the power of its machine.

let revive: (() => Promise<void>) | undefined

/** Whoever runs the server says here how to start it again. */
export function whenConnectionIsRefused(startAgain: typeof revive): void {
  revive = startAgain
}

/** A printer or a peer fails with the same codes, so the failures of our own sockets are known one by one. */
const socketFailures = new WeakSet<object>()

export const noteSocketFailure = (error: Error): void => void socketFailures.add(error)

/** The server is shutting down, has crashed, or is still starting. */
const SERVER_AWAY = new Set(["57P01", "57P02", "57P03"])
/** The driver gives these no code. */
const CONNECTION_ENDED = /^Connection terminated|is not queryable$|^timeout expired$/

/** Nothing was wrong with what was asked: it may be asked again. */
export const isDatabaseLost = (error: unknown): boolean =>
  error instanceof Error &&
  (socketFailures.has(error) ||
    SERVER_AWAY.has((error as pg.DatabaseError).code ?? "") ||
    CONNECTION_ENDED.test(error.message))

/** A connection of the pool. Where the server can be started again, the caller waits for that and notices nothing. */
export async function connectOrRevive(pool: pg.Pool): Promise<pg.PoolClient> {
  const connect = () =>
    pool.connect().catch((error: NodeJS.ErrnoException) => {
      if (error.syscall || error instanceof AggregateError) noteSocketFailure(error)
      throw error
    })
  try {
    return await connect()
  } catch (error) {
    if (!revive || !isDatabaseLost(error)) throw error
    await revive().catch((failure) => console.error("[DB] No se pudo reiniciar PostgreSQL:", failure))
    return connect()
  }
}

/** Longer than a server that is only busy lets anybody wait for a connection. */
export const CONNECT_LIMIT_MS = 30_000
const DOUBTED_AFTER_MS = 15_000

const THIS_MACHINE = /^(localhost|127\.0\.0\.1|\[::1\]|)$/

/**
 * A machine that loses its power closes no connection, and whoever waits on one for an answer would wait for good. So
 * the server is asked over a new one whether it still works for the old: a statement may take long.
 */
export function endVanishedConnections(pool: pg.Pool, address: string): void {
  if (THIS_MACHINE.test(URL.parse(address)?.hostname ?? "")) return
  const doubts = new WeakMap<pg.PoolClient, NodeJS.Timeout>()
  const check = async (client: pg.PoolClient) => {
    if (await isServed(address, client)) return
    console.error("[DB] El servidor de la base de datos ya no responde a una conexión: se cierra")
    await client.end()
  }
  pool.on("acquire", (client) => doubts.set(client, setInterval(check, DOUBTED_AFTER_MS, client).unref()))
  pool.on("release", (_, client) => clearInterval(doubts.get(client)))
}

const idOf = (client: pg.ClientBase) => (client as pg.ClientBase & { processID: number }).processID

async function isServed(address: string, client: pg.PoolClient): Promise<boolean> {
  const asking = new pg.Client({
    connectionString: address,
    connectionTimeoutMillis: DOUBTED_AFTER_MS,
    query_timeout: DOUBTED_AFTER_MS,
  })
  asking.on("error", () => {})
  try {
    await asking.connect()
    // A pooler on the way gives connections ids of its own: with one there, nothing can be told.
    const { rowCount } = await asking.query(
      "select from pg_stat_activity where pid = $1 or pg_backend_pid() <> $2 limit 1",
      [idOf(client), idOf(asking)],
    )
    return rowCount !== 0
  } catch (error) {
    // One that has no connection left to give is there.
    return error instanceof pg.DatabaseError
  } finally {
    void asking.end()
  }
}
