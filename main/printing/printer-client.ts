import { CharacterSet, PrinterTypes, ThermalPrinter } from "node-thermal-printer"
import type { ThermalPrinterConfig } from "../../common/printing/printers.ts"
import { listPrintQueues, printRaw } from "../../platform/printing/print-queues.ts"
import { NotSupportedError } from "../../platform/system/not-supported.ts"
import { sendToPrinter } from "./network-printer.ts"
import { printable, TICKET_WIDTH } from "./ticket-text.ts"

type Deliver = (commands: Buffer) => Promise<void>

/** The commands of one print, on their way to one printer. */
export class PrinterClient extends ThermalPrinter {
  declare private config: { width: number; type: PrinterTypes }
  readonly #deliver: Deliver

  /** The driver only lays out: it has no address, so it can't send by itself. */
  constructor(brand: ThermalPrinterConfig["brand"], deliver: Deliver) {
    super({
      interface: "",
      type: brand === "star" ? PrinterTypes.STAR : PrinterTypes.EPSON,
      // A page 850 with a euro sign. The driver knows no plain one for the Star, whose accents it would get wrong.
      characterSet: brand === "star" ? CharacterSet.PC858_EURO : CharacterSet.PC850_MULTILINGUAL,
      removeSpecialCharacters: false,
      lineCharacter: "-",
      width: TICKET_WIDTH,
    })
    this.#deliver = deliver
  }

  /** Where lines fold and how long a rule is. */
  setColumnWidth(columns: number) {
    this.config.width = columns
  }

  /** How many times higher and wider than normal, less one. The driver knows no command for the Star. */
  override setTextSize(height: number, width: number) {
    if (this.config.type === PrinterTypes.STAR) this.append(Buffer.from([0x1b, 0x69, height, width]))
    else super.setTextSize(height, width)
  }

  override print(text: string) {
    super.print(printable(text))
  }

  send(): Promise<void> {
    return this.#deliver(this.getBuffer())
  }

  printlnBold(text: string) {
    this.bold(true)
    this.println(text)
    this.bold(false)
  }
}

/** The operating system is asked at every print: a printing system installed a minute ago works at once. */
async function loadUsbDriver() {
  try {
    return { queues: await listPrintQueues(), printRaw }
  } catch (error) {
    if (!(error instanceof NotSupportedError)) throw error
    throw new Error(
      "El módulo de impresión USB no está disponible. Instala el sistema de impresión (CUPS) y vuelve a intentarlo.",
    )
  }
}

function resolveUsbPrinterName(queues: { name: string; isDefault: boolean }[], configured: string | null) {
  const name = configured ?? queues.find(({ isDefault }) => isDefault)?.name
  if (!name) throw new Error("El sistema no tiene una impresora predeterminada.")
  return name
}

async function roadTo(config: ThermalPrinterConfig): Promise<Deliver> {
  if (config.mode === "network") {
    const { ip, port } = config
    if (!ip) throw new Error(`La dirección "${ip}:${port}" no es válida.`)
    return (commands) => sendToPrinter(ip, port, commands)
  }
  const { queues, printRaw } = await loadUsbDriver()
  const queue = resolveUsbPrinterName(queues, config.printerName)
  return (commands) => printRaw(queue, commands)
}

export const createPrinterClient = async (config: ThermalPrinterConfig) =>
  new PrinterClient(config.brand, await roadTo(config))
