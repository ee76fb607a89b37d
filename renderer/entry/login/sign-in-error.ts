import { ApiError } from "../../shell/http/api-error.ts"

const CLOUD_REFUSALS = new Map([
  ["USER_NOT_FOUND", "No existe una cuenta con ese correo electronico o nombre de usuario"],
  ["INVALID_PASSWORD", "La contraseña ingresada es incorrecta"],
  ["LOGIN_DISABLED", "Este usuario no está habilitado para iniciar sesión"],
  ["NO_COMPANY", "No hay empresa configurada"],
])

const GENERAL = "Ocurrió un error al iniciar sesión"

/** A short sentence, as against a code or a proxy's whole page. */
const SENTENCE = /^[^<\n_]{1,120}$/

/**
 * Under the general text stands the server's own reason: a mistyped password, too many attempts and a server
 * that is off each ask for something else.
 */
export function signInError(failure: unknown): { text: string; detail?: string } {
  if (!(failure instanceof ApiError)) return { text: GENERAL }
  const { error = "", reply } = failure
  const { message } = Object(reply)
  const text = (typeof message === "string" && message) || CLOUD_REFUSALS.get(error)
  if (text) return { text }
  return SENTENCE.test(error) ? { text: GENERAL, detail: error } : { text: GENERAL }
}
