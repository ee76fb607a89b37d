import type { RequestHandler } from "express"
import { isRestoreInProgress } from "../../database/restore-flag.ts"

/** What answers while the database is being replaced, since it reads nothing from it. */
const ALLOWED_PATHS: ReadonlySet<string> = new Set(["/health"])

export const maintenanceMiddleware: RequestHandler = (request, response, next) => {
  if (!isRestoreInProgress() || ALLOWED_PATHS.has(request.path)) return next()
  response.status(503).json({
    success: false,
    error: "Servidor en mantenimiento — restauración en curso. Intenta de nuevo en unos segundos.",
    maintenance: true,
  })
}
