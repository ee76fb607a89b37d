/*
 * Sends the requests for registering a cloud account and for resetting its password, and words a
 * failed registration for the user. Failures are not caught here, so callers must handle the
 * rejected promise.
 */
import type { FirstOwner } from "../../../common/access/entry.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { ApiError, codeOf, failureText } from "../../shell/http/api-error.ts"

/** These answer the address that the cloud service has written to. */
async function askForMail(path: string, body: { email: string }): Promise<string> {
  // An answer with no body, or with an empty address, falls back to the address that was sent, so
  // the caller has one to show.
  return (await payloadOf(api.post<{ email?: string } | undefined>(path, body)))?.email || body.email
}

/**
 * The whole owner is posted, not only the email that askForMail's type names.
 */
export const registerAccount = (owner: FirstOwner) => askForMail("/auth/register", owner)

export const requestPasswordReset = (email: string) => askForMail("/auth/forgot-password", { email })

export const resetPassword = (change: { token: string; password: string }) =>
  api.post("/auth/reset-password", change)

export function registrationError(failure: unknown): string {
  // False for anything but an ApiError, so none of the status comparisons below can match it.
  const status = failure instanceof ApiError && failure.status
  // Either sign is enough: the status without the code, or the code under another status.
  if (status === 409 || codeOf(failure) === "EMAIL_TAKEN") {
    return "Este correo ya está registrado. Inicia sesión o usa otro."
  }
  if (status === 404) return "El servicio de registro no está disponible en este momento. Intenta más tarde."
  return failureText(
    failure,
    status === 503
      ? "No se pudo conectar a la nube. Verifica tu conexión a internet."
      : "Ocurrió un error inesperado al crear la cuenta",
  )
}
