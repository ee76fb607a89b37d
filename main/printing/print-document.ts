import type { PrintResult, ThermalPrinterConfig } from "../../common/printing/printers.ts"
import type { PrinterClient } from "./printer-client.ts"

export const errorText = (error: unknown, fallback = "Error desconocido al imprimir"): string =>
  (error instanceof Error && error.message) || fallback

/** The driver is loaded with the first print: no start waits for it. */
export const connectPrinter = async (config: ThermalPrinterConfig): Promise<PrinterClient> =>
  (await import("./printer-client.ts")).createPrinterClient(config)

/** Lays a document out on a fresh client and sends it. Never throws: `failure` heads what went wrong. */
export async function printDocument(
  config: ThermalPrinterConfig,
  failure: string,
  layOut: (printer: PrinterClient) => void,
): Promise<PrintResult> {
  let printer: PrinterClient
  try {
    printer = await connectPrinter(config)
  } catch (error) {
    return { success: false, message: `No se pudo inicializar la impresora: ${errorText(error)}` }
  }
  try {
    printer.clear()
    layOut(printer)
    await printer.send()
    return { success: true }
  } catch (error) {
    return { success: false, message: `${failure}: ${errorText(error)}` }
  }
}
