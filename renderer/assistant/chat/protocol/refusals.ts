/*
 * Explains in Spanish why a question was refused, from the status and, where it helps, the body.
 * `readCreditsExhausted` has to be asked first on a 429, since `describeHttpError` answers any 429
 * with its fixed text.
 */
import { type AiCredits, CREDITS_EXHAUSTED_MESSAGE, parseCredits } from "./credits.ts"

const NOT_REACHED = "No se pudo contactar al asistente. Intenta de nuevo."

const TEXTS: Record<number, string> = {
  401: "Tu sesión expiró. Vuelve a iniciar sesión.",
  403: "Tu rol no tiene acceso al asistente.",
  404: "Este servidor no tiene habilitado el asistente. Actualiza el servidor o contacta al administrador.",
  429: "Demasiadas solicitudes seguidas. Espera un momento.",
}

/** Why the service did not answer a question. */
export async function describeHttpError(response: Response): Promise<string> {
  const known = TEXTS[response.status]
  if (known) return known
  // A body that is not JSON, or is `null`, ends in `NOT_REACHED` like one without a usable
  // `error`.
  const said = await response.json().then(
    (body) => body?.error,
    () => undefined,
  )
  return typeof said === "string" && said.trim() ? said : NOT_REACHED
}

/** Gives null unless the business has asked its last question of the day. */
export async function readCreditsExhausted(
  response: Response,
): Promise<{ message: string; credits: AiCredits } | null> {
  // Reads a copy, because a body can be read only once and `describeHttpError` may still need it.
  const payload = await response
    .clone()
    .json()
    .then(
      (body) => body?.payload,
      () => undefined,
    )
  if (payload?.code !== "AI_CREDITS_EXHAUSTED") return null
  const known = parseCredits(payload.details?.credits) ?? { daily_limit: 0, used_today: 0 }
  return { message: CREDITS_EXHAUSTED_MESSAGE, credits: { ...known, remaining: 0 } }
}
