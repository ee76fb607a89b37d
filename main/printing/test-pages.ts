/*
 * Prints a test page in one of two ways. The thermal test writes straight to the configured
 * printer, while the other loads a small HTML page in a hidden window and prints it on a queue of
 * the operating system. Both report a failure to print as a message in the result, so the caller
 * needn't catch it.
 */
import { DEFAULT_LOCALE } from "../../common/formats/numbers.ts"
import type { PrintResult, ThermalPrinterConfig } from "../../common/printing/printers.ts"
import { printSilently } from "../../platform/printing/page-printing.ts"
import { type AppWindow, createWindow } from "../../platform/windows/window.ts"
import { connectPrinter, errorText } from "./print-document.ts"

/**
 * Names the connection that was really tried: address and port for a network printer, the queue
 * for a local one.
 */
const connectionLines = (config: ThermalPrinterConfig) =>
  config.mode === "network"
    ? ["Conexion: Red (TCP/IP)", `IP:    ${config.ip}`, `Puerto: ${config.port}`]
    : ["Conexion: USB / Sistema", `Impresora: ${config.printerName ?? "Por defecto del SO"}`]

export async function testThermalPrinterConnection(config: ThermalPrinterConfig): Promise<PrintResult> {
  try {
    const printer = await connectPrinter(config)
    printer.clear()
    printer.alignCenter()
    printer.printlnBold("PRUEBA DE IMPRESION")
    printer.newLine()
    printer.alignLeft()
    printer.println(`Marca: ${config.brand}`)
    for (const line of connectionLines(config)) printer.println(line)
    printer.println(`Fecha: ${new Date().toLocaleString(DEFAULT_LOCALE)}`)
    printer.drawLine()
    printer.alignCenter()
    printer.println("Tendalix")
    printer.alignLeft()
    printer.newLine()
    printer.cut()
    // Success is returned only after this has finished, so an error while sending still becomes a
    // message.
    await printer.send()
    return { success: true }
  } catch (error) {
    return { success: false, message: errorText(error) }
  }
}

/**
 * The printer's name is placed between tags as text, so a name such as "A&B" must become "A&#38;B"
 * to show as written. Quotes are left alone, which means this doesn't suit an attribute.
 */
const asHtml = (text: string) => text.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`)

export const buildTestHtml = (printerName: string | null) => `<!doctype html>
<html lang="es">
<meta charset="utf-8">
<title>Prueba de impresion Tendalix</title>
<style>
  @page { margin: 0 }
  body { box-sizing: border-box; width: 72mm; margin: 0; padding: 2mm; font: 12px monospace; text-align: center }
  h1 { font-size: 14px; text-transform: uppercase }
  p { margin: 2px 0; overflow-wrap: anywhere }
  hr { border: 0; border-top: 1px dashed #000 }
  .fact { text-align: left }
</style>
<h1>Prueba de impresion</h1>
<p>Tendalix</p>
<hr>
<p class="fact"><b>Fecha/Hora:</b> ${new Date().toLocaleString(DEFAULT_LOCALE, { hourCycle: "h23" })}</p>
<p class="fact"><b>Impresora:</b> ${asHtml(printerName ?? "Impresora por defecto del sistema")}</p>
<hr>
<p>Si puedes leer este texto,</p>
<p>la impresora esta configurada</p>
<p>correctamente.</p>
<hr>
<p>--- FIN DE LA PRUEBA ---</p>
</html>`

const NOT_LOADED = "No se pudo cargar la pagina de prueba"

/**
 * Whichever event comes first settles the promise, and later ones change nothing. Without the
 * `closed` case, a window that closes before loading would leave the caller waiting for good. Call
 * it right after the window is created, with no `await` between, or the event may already have
 * passed.
 */
const whenLoaded = (window: AppWindow) =>
  new Promise<void>((resolve, reject) => {
    window.once("loaded", resolve)
    window.once("load-failed", ({ code }) => reject(new Error(code || NOT_LOADED)))
    window.once("closed", () => reject(new Error(NOT_LOADED)))
  })

/** Prints a page on a queue of the operating system; null is its default one. */
export async function createPrintTestWindow(deviceName: string | null): Promise<PrintResult> {
  // The encoding is needed because the page contains `#`, as in its colour, and a bare one would
  // end the address there.
  const url = `data:text/html;charset=utf-8,${encodeURIComponent(buildTestHtml(deviceName))}`
  const window = createWindow({ url, width: 400, height: 600, hidden: true })
  try {
    await whenLoaded(window)
    await printSilently(window, { size: { width: 80, height: 297 } }, deviceName)
    return { success: true }
  } catch (error) {
    const message = errorText(error, "Fallo de impresion")
    console.error("[printTest] Error:", message)
    return { success: false, message }
  } finally {
    // The window is hidden, so nobody could close it by hand; this runs after success and failure
    // alike.
    await window.close()
  }
}
