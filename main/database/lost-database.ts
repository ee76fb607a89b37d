import type pg from "pg"

// A database server can die under a running application: killed, or short of memory.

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
const CONNECTION_ENDED = /^Connection terminated|is not queryable$/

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
