import type { PrintResult } from "../../../common/printing/printers.ts"
import { bridge } from "../bridge.ts"

/** Waits for the receipt printer of this machine, and tells of a failure itself. */
export async function printOnPaper(printing: Promise<PrintResult>): Promise<void> {
  const { alert } = bridge().dialog
  try {
    const reply = await printing
    if (!reply.success)
      await alert(reply.message || "Error al iniciar la impresión.", "error", "Error de Impresión")
  } catch (error) {
    console.error("Error al imprimir:", error)
    await alert("Ocurrió un error al intentar imprimir.", "error", "Error")
  }
}
