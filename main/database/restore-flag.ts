import { AsyncLocalStorage } from "node:async_hooks"
import { setImmediate as nextTurn, setTimeout as wait } from "node:timers/promises"
import { BusinessError, conflict } from "../../common/business-error.ts"
import { SHOP_MOVES } from "../../common/refusal-codes.ts"

export const MAINTENANCE_TEXT =
  "Servidor en mantenimiento — restauración en curso. Intenta de nuevo en unos segundos."

const MOVING_TEXT =
  "El negocio se está mudando a la nube: aquí ya no se registra nada. Cuando termine, cambia este equipo al modo Nube."

let restoring = false
let moving = false

/** True while a restore, an import or the move to the cloud has the database to itself. */
export const isRestoreInProgress = (): boolean => restoring
export const setRestoreInProgress = (running: boolean): void => {
  restoring = running
}

/** After a restore a till may try again; after a move nobody would ever hear it. */
export function refuseWhileMoving(): void {
  if (moving) throw new BusinessError(MOVING_TEXT, { code: SHOP_MOVES, status: 409 })
}

/** A write is known by its end. A timer that it sets inherits it, but by then it is no longer under way. */
const currentWrite = new AsyncLocalStorage<Promise<void>>()
const underWay = new Set<Promise<void> | undefined>()

async function admit<Result>(work: () => Result | Promise<Result>): Promise<Result> {
  const { promise: end, resolve } = Promise.withResolvers<void>()
  underWay.add(end)
  try {
    return await currentWrite.run(end, work)
  } finally {
    underWay.delete(end)
    resolve()
  }
}

/** Work that may write: refused while the database is held, and waited for, whole, by whoever comes to hold it. */
export async function asWrite<Result>(work: () => Result | Promise<Result>): Promise<Result> {
  if (underWay.has(currentWrite.getStore())) return work()
  refuseWhileMoving()
  if (restoring) throw new BusinessError(MAINTENANCE_TEXT, { status: 503 })
  return admit(work)
}

const LONGEST_WAIT_MS = 5

/** Between two pieces of a long read: what a till is writing goes first, but a busy shop still gets its reports. */
export async function giveWay(): Promise<void> {
  await nextTurn()
  if (underWay.size > 0)
    await Promise.race([Promise.all(underWay), wait(LONGEST_WAIT_MS, undefined, { ref: false })])
}

export function refuseSecondRestore(): void {
  if (restoring)
    throw conflict("Ya hay una restauración en curso. Espera a que termine antes de intentar otra.")
}

/** Gives the database to `work` alone: new writes are turned away, and those under way end first. */
export async function holdEverything<Result>(
  work: () => Promise<Result>,
  { isMove = false } = {},
): Promise<Result> {
  refuseSecondRestore()
  setRestoreInProgress(true)
  moving = isMove
  try {
    await Promise.all(underWay)
    return await admit(work)
  } finally {
    moving = false
    setRestoreInProgress(false)
  }
}
