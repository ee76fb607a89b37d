import { bridge } from "../bridge.ts"
import { failureText, mayClose } from "../http/api-error.ts"
import { toast } from "../kit/layers/alerts.tsx"

/**
 * Shows what a call failed with, and waits until it was read. Answers whether its form may close, because
 * an earlier try whose answer was lost did the work: then it is good news.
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
