import { bridge } from "../bridge.ts"
import { failureText, isAlreadyDone } from "../http/api-error.ts"
import { toast } from "../kit/layers/alerts.tsx"

/**
 * Shows what a call failed with, and waits until it was read. Answers whether the work is done all the same, by an
 * earlier try whose answer was lost: then it is good news, and its form closes.
 */
export async function alertFailure(
  failure: unknown,
  fallback = "Error desconocido",
  title = "Error",
): Promise<boolean> {
  const isDone = isAlreadyDone(failure)
  const text = failureText(failure, fallback)
  await bridge().dialog.alert(text, isDone ? "info" : "error", isDone ? "Aviso" : title)
  return isDone
}

/** `alertFailure` as a handler, for `onError` or `catch`; whoever failed does not wait for the box. */
export const failureAlert = (fallback: string, title?: string) => (failure: unknown) =>
  void alertFailure(failure, fallback, title)

/** For a failure that needs no answer. */
export const toastFailure = (failure: unknown, fallback: string) =>
  toast.fire({ icon: isAlreadyDone(failure) ? "info" : "error", title: failureText(failure, fallback) })
