import { alertFailure } from "../shell/forms/alert-failure.ts"

interface Outcome {
  success: boolean
  canceled?: boolean | undefined
  message?: string
}

/** For what the back end prints or saves: a failure gets a box, a success and a change of mind say nothing. */
export async function alertOutcome(work: Promise<Outcome>, title: string, fallback: string) {
  const outcome = await work.catch(
    (failure: Error): Outcome => ({ success: false, message: failure.message }),
  )
  if (!outcome.success && !outcome.canceled) await alertFailure(outcome, fallback, title)
}

export const alertPrinting = (printing: Promise<Outcome>) =>
  alertOutcome(printing, "Impresión fallida", "No se pudo imprimir el ticket")
