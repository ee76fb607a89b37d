import { bridge } from "../bridge.ts"
import { failureText } from "../http/api-error.ts"
import { toast } from "../kit/layers/alerts.tsx"

/** Shows what a call failed with, and waits until it was read. */
export const alertFailure = (failure: unknown, fallback = "Error desconocido", title = "Error") =>
  bridge().dialog.alert(failureText(failure, fallback), "error", title)

/** `alertFailure` as a handler, for `onError` or `catch`; whoever failed does not wait for the box. */
export const failureAlert = (fallback: string, title?: string) => (failure: unknown) =>
  void alertFailure(failure, fallback, title)

/** For a failure that needs no answer. */
export const toastFailure = (failure: unknown, fallback: string) =>
  toast.fire({ icon: "error", title: failureText(failure, fallback) })
