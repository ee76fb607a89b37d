import { bridge } from "../bridge.ts"
import { failureText, mayClose } from "../http/api-error.ts"
import { toast } from "../kit/layers/alerts.tsx"

/**
 * Shows why a call has failed, and waits until the person has read it. Returns true if the form may close all the same:
 * an earlier try had done the work, and only its answer was lost.
 */
export async function alertFailure(
  failure: unknown,
  fallback = "Error desconocido",
  title = "Error",
): Promise<boolean> {
  const isOver = mayClose(failure)
  const text = failureText(failure, fallback)
  await bridge().dialog.alert(text, isOver ? "info" : "error", isOver ? "Aviso" : title)
  return isOver
}

/** `alertFailure` as a handler, for `onError` or `catch`; whoever failed does not wait for the box. */
export const failureAlert = (fallback: string, title?: string) => (failure: unknown) =>
  void alertFailure(failure, fallback, title)

/** For a failure that needs no answer. */
export const toastFailure = (failure: unknown, fallback: string) =>
  toast.fire({ icon: mayClose(failure) ? "info" : "error", title: failureText(failure, fallback) })
