import { bridge } from "../bridge.ts"
import { failureText } from "../http/api-error.ts"

/** Shows what a call failed with, and waits until it was read. */
export const alertFailure = (failure: unknown, fallback = "Error desconocido", title = "Error") =>
  bridge().dialog.alert(failureText(failure, fallback), "error", title)
