import type { PrintResult } from "../../../common/printing/printers.ts"
import { bridge } from "../bridge.ts"
import { getKnownPermissions } from "../profile/permissions.ts"

/** Why nothing came out, if so. */
export function printFailureOf(reply: PrintResult): string | undefined {
  if (reply.success) return
  const message = reply.message || "Error al iniciar la impresión."
  const { canAccessSettings } = getKnownPermissions()
  return reply.isForSettings && !canAccessSettings ? `${message} Pídele al dueño que lo haga.` : message
}

/** Waits for the receipt printer of this machine, and tells of a failure itself. */
export async function printOnPaper(printing: Promise<PrintResult>): Promise<void> {
  const { alert } = bridge().dialog
  try {
    const failure = printFailureOf(await printing)
    if (failure) await alert(failure, "error", "Error de Impresión")
  } catch (error) {
    console.error("Error al imprimir:", error)
    await alert("Ocurrió un error al intentar imprimir.", "error", "Error")
  }
}
