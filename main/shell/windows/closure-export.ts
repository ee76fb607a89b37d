import { writeFile } from "node:fs/promises"
import { homedir } from "node:os"
import { join } from "node:path"
import type { ExportResult } from "../../../bridge/subjects/reports.ts"
import type { DayText } from "../../../common/business-day.ts"
import { showSaveDialog } from "../../../platform/file-dialogs.ts"
import { printToPdf } from "../../../platform/printing/page-printing.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { errorText } from "../../printing/print-document.ts"
import { listen } from "../../service-access/bridge/channels.ts"
import { openAppWindow, withQuery } from "./app-windows.ts"

/** A page that cannot load its figures never says that it is ready. An old computer takes a minute to get there. */
const READY_TIMEOUT_MS = 120_000
const WAS_CLOSED = "Ventana cerrada antes de generar el PDF"

let exporting: AppWindow | undefined

/** Only its own word counts: another window's would have a blank page saved. */
async function untilReady(window: AppWindow): Promise<void> {
  const { promise, resolve, reject } = Promise.withResolvers<void>()
  const stopListening = listen("print:ready", {
    access: "public",
    run: (_, sender) => void (sender === window && resolve()),
  })
  const timer = setTimeout(() => reject(new Error("No se pudo generar el PDF")), READY_TIMEOUT_MS).unref()
  window.once("closed", () => reject(new Error(WAS_CLOSED)))
  await promise.finally(() => {
    stopListening()
    clearTimeout(timer)
  })
}

async function renderClosure(date: DayText): Promise<Uint8Array> {
  void exporting?.close()
  const route = withQuery("/print/daily-closure-pdf", { date })
  const window = openAppWindow(route, { width: 900, height: 1200, hidden: true })
  exporting = window
  try {
    await untilReady(window)
    return await printToPdf(window, { size: "Letter" })
  } catch (error) {
    // The browser has words of its own for a page that goes while it is printed.
    throw exporting === window && !window.isDestroyed ? error : new Error(WAS_CLOSED)
  } finally {
    if (exporting === window) exporting = undefined
    await window.close()
  }
}

/** Lets a hidden window draw a day's closure, and saves it where the user says. A new export ends one that is loading. */
export async function createPdfDailyClosureWindow(date: DayText): Promise<ExportResult> {
  try {
    const pdf = await renderClosure(date)
    const filePath = await showSaveDialog({
      title: "Guardar resumen del día",
      defaultPath: join(homedir(), "Downloads", `resumen-del-dia-${date}.pdf`),
      filters: [{ name: "Archivo PDF", extensions: ["pdf"] }],
    })
    if (!filePath) return { success: false, canceled: true }
    await writeFile(filePath, pdf)
    return { success: true, filePath }
  } catch (error) {
    return { success: false, message: errorText(error, "Error desconocido") }
  }
}
