import type { Request, RequestHandler } from "express"
import {
  asWrite,
  isRestoreInProgress,
  MAINTENANCE_TEXT,
  refuseWhileMoving,
} from "../../database/restore-flag.ts"

/** The probe reads nothing from the database, and a second restore is told of the first by its own route. */
const ALLOWED_PATHS = /^\/(health|backup(\/[^/]+)?\/restore)$/
/** A restore must wait neither for itself nor for the upload of a preview. */
export const isRestore = (path: string) => /^\/backup(\/[^/]+)?\/restore/i.test(path)

export const maintenanceMiddleware: RequestHandler = (request, response, next) => {
  if (!isRestoreInProgress() || ALLOWED_PATHS.test(request.path)) return next()
  refuseWhileMoving()
  response.status(503).json({ success: false, error: MAINTENANCE_TEXT, maintenance: true })
}

/** A change that has passed the gate ends before a restore begins. */
export const behindGate = <Result>({ method, path }: Request, work: () => Promise<Result>) =>
  method === "GET" || isRestore(path) ? work() : asWrite(work)
