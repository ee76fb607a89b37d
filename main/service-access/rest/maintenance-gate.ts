import type { Request, RequestHandler } from "express"
import {
  asWrite,
  isRestoreInProgress,
  MAINTENANCE_TEXT,
  refuseWhileMoving,
} from "../../database/restore-flag.ts"

/** Open during a restore: `/health` reads nothing from the database, and the restore routes refuse a second restore. */
const ALLOWED_PATHS = /^\/(health|backup(\/[^/]+)?\/restore)$/
/** A restore must wait neither for itself nor for the upload of a preview. */
export const isRestore = (path: string) => /^\/backup(\/[^/]+)?\/restore/i.test(path)

export const maintenanceMiddleware: RequestHandler = (request, response, next) => {
  if (!isRestoreInProgress() || ALLOWED_PATHS.test(request.path)) return next()
  refuseWhileMoving()
  response.status(503).json({ success: false, error: MAINTENANCE_TEXT, maintenance: true })
}

/** Runs the work of a request. A restore waits until the changes that came before it have ended. */
export const behindGate = <Result>({ method, path }: Request, work: () => Promise<Result>) =>
  method === "GET" || isRestore(path) ? work() : asWrite(work)
