import { BusinessError } from "../../../common/business-error.ts"
import { NO_ANSWER } from "../../../common/refusal-codes.ts"
import { isDatabaseLost } from "../../database/lost-database.ts"

interface FailureReply {
  success: false
  error: string
  payload?: { code: string }
}

const refusal = (status: number, error: string, code?: string) => ({
  status,
  reply: { success: false, error, ...(code && { payload: { code } }) } satisfies FailureReply as FailureReply,
})

/** What the database says of values that no column can hold: the request is at fault, not the server. */
const UNUSABLE_VALUES: Record<string, string> = {
  "22001": "Un texto es demasiado largo",
  "22003": "Un número está fuera de rango",
  "22008": "Una fecha está fuera de rango",
  "22009": "Una fecha está fuera de rango",
  "22021": "Un texto tiene caracteres no válidos",
  "22P02": "Un valor no es válido",
  "22P05": "Un texto tiene caracteres no válidos",
  // An index holds some 2,700 bytes of a text.
  "54000": "Un texto es demasiado largo",
}

/** What the database says, and what the system says of our own files. Waiting helps, once somebody has made room. */
const DISK_FULL: Record<string, string> = {
  "53100": "El disco del servidor está lleno. Libera espacio y vuelve a intentarlo.",
  ENOSPC: "El disco está lleno. Libera espacio y vuelve a intentarlo.",
}

const DATABASE_LOST = "La base de datos no está disponible. Intenta de nuevo en unos segundos."

/** The one place that turns whatever a request failed with into its status and reply. */
export function describeFailure(error: unknown): { status: number; reply: FailureReply } {
  if (error instanceof BusinessError) return refusal(error.status, error.message, error.code)
  // It may have gone right after a commit: whoever asked for a change has to find out what became of it.
  if (isDatabaseLost(error)) return refusal(503, DATABASE_LOST, NO_ANSWER)
  const { status, type, code, message } = (error ?? {}) as Record<string, unknown>
  if (type === "entity.parse.failed") return refusal(400, "El contenido de la solicitud no es JSON válido")
  if (type === "entity.too.large") return refusal(413, "La solicitud es demasiado grande")
  if (typeof status === "number" && status >= 400 && status < 500)
    return refusal(status, "Solicitud no válida")
  const full = DISK_FULL[String(code)]
  if (full) return refusal(503, full)
  const unusable = UNUSABLE_VALUES[String(code)]
  if (unusable) return refusal(400, unusable)
  return refusal(500, typeof message === "string" && message ? message : "Error interno")
}
