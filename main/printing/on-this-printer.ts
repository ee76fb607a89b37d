import type { PrintResult, ThermalPrinterConfig } from "../../common/printing/printers.ts"
import type { LanResult } from "../service-access/lan/lan-client.ts"
import { errorText } from "./print-document.ts"
import { getThermalPrinterConfig } from "./printer-settings.ts"

const NO_PRINTER =
  "Configurá la impresora térmica en Configuración > Impresora (IP, puerto y marca) antes de imprimir."

/** The content of a paper. If it can't be read, nothing prints, and the reply says why. */
export function required<Payload>({ payload, error }: LanResult<Payload>, missing: string) {
  if (!payload) throw new Error(error || missing)
  return payload
}

/** What every print channel does around its document: without a printer nothing is read, and a failure is a reply. */
export async function onThisPrinter(
  what: string,
  print: (config: ThermalPrinterConfig) => Promise<PrintResult>,
  noPrinter = NO_PRINTER,
): Promise<PrintResult> {
  try {
    const config = getThermalPrinterConfig()
    if (config) return await print(config)
    return { success: false, message: noPrinter, ...(noPrinter === NO_PRINTER && { isForSettings: true }) }
  } catch (error) {
    console.error(`Error al imprimir ${what}:`, error)
    return { success: false, message: errorText(error) }
  }
}
