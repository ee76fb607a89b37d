import { CharacterSet, PrinterTypes, ThermalPrinter } from "node-thermal-printer"
import type { ThermalPrinterConfig } from "../../common/printing/printers.ts"
import { listPrintQueues, printRaw } from "../../platform/printing/print-queues.ts"
import { NotSupportedError } from "../../platform/system/not-supported.ts"
import { printable, TICKET_WIDTH } from "./ticket-text.ts"

const SOCKET_TIMEOUT_MS = 5000

/** The commands of one print, on their way to one printer. */
export class PrinterClient extends ThermalPrinter {
  declare private config: { width: number; type: PrinterTypes }
  declare private Interface: { host?: string; port?: number }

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

  /** The driver tells in English why a network printer did not answer; a queue's refusal is the system's own text. */
  override async execute() {
    try {
      return await super.execute()
    } catch (error) {
      const { host, port } = this.Interface
      if (!host) throw error
      console.error("[impresora]", error)
      throw new Error(
        `La impresora ${host}:${port} no responde. Revisa que esté encendida y conectada a la red.`,
        { cause: error },
      )
    }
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

/** The driver writes to a file of that name when it can't read an address, so it only gets those that it can. */
async function connectionOf(config: ThermalPrinterConfig) {
  if (config.mode === "network") {
    const address = `${config.ip}:${config.port}`
    if (!/^[^/:]+:\d+$/.test(address)) throw new Error(`La dirección "${address}" no es válida.`)
    return { interface: `tcp://${address}`, options: { timeout: SOCKET_TIMEOUT_MS } }
  }
  const { queues, printRaw } = await loadUsbDriver()
  const queue = resolveUsbPrinterName(queues, config.printerName)
  const printDirect = (job: { data: Buffer; success(): void; error(reason: unknown): void }) =>
    printRaw(queue, job.data).then(job.success, job.error)
  return { interface: `printer:${encodeURIComponent(queue)}`, driver: { printDirect } }
}

export const createPrinterClient = async (config: ThermalPrinterConfig) =>
  new PrinterClient({
    ...(await connectionOf(config)),
    type: config.brand === "star" ? PrinterTypes.STAR : PrinterTypes.EPSON,
    characterSet: CharacterSet.PC850_MULTILINGUAL,
    removeSpecialCharacters: false,
    lineCharacter: "-",
    width: TICKET_WIDTH,
  })
