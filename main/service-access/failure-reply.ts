/*
 * Turns whatever was thrown into an HTTP status and a reply with `success: false`. A business
 * error keeps its own status, text and code; other values are judged by `type` first, then by
 * `status`, and end as a 500.
 */
import { BusinessError } from "../../common/business-error.ts"

interface FailureReply {
  success: false
  error: string
  payload?: { code: string }
}

const refusal = (status: number, error: string, code?: string) => ({
  status,
  reply: { success: false, error, ...(code && { payload: { code } }) } satisfies FailureReply as FailureReply,
})

/** The one place that turns whatever a request failed with into its status and reply. */
export function describeFailure(error: unknown): { status: number; reply: FailureReply } {
  if (error instanceof BusinessError) return refusal(error.status, error.message, error.code)
  // A thrown null or undefined becomes an empty object here, so it ends as 500 "Error interno".
  const { status, type, message } = (error ?? {}) as { status?: unknown; type?: unknown; message?: unknown }
  if (type === "entity.parse.failed") return refusal(400, "El contenido de la solicitud no es JSON válido")
  if (type === "entity.too.large") return refusal(413, "La solicitud es demasiado grande")
  if (typeof status === "number" && status >= 400 && status < 500)
    return refusal(status, "Solicitud no válida")
  return refusal(500, typeof message === "string" && message ? message : "Error interno")
}
