/*
 * Answers a window's requests about printers: listing the system's queues, choosing one for whole
 * pages, storing the thermal printer and printing test pages. Input is normalized before it is
 * stored or tested, and a refusal is a reply with a message, not a thrown error. Reading a stored
 * choice takes only a signed-in user, while the rest asks for canAccessSettings.
 */
import type { PrinterInfo } from "../../common/printing/printers.ts"
import { listPrintQueues, type PrintQueue } from "../../platform/printing/print-queues.ts"
import { getWindows } from "../../platform/windows/window.ts"
import { handle } from "../service-access/bridge/channels.ts"
import { errorText } from "./print-document.ts"
import {
  getSelectedPrinter,
  getThermalPrinterConfig,
  normalizePrinterName,
  normalizeThermalConfig,
  setSelectedPrinter,
  setThermalPrinterConfig,
} from "./printer-settings.ts"
import { createPrintTestWindow, testThermalPrinterConnection } from "./test-pages.ts"

const DONE = { success: true } as const
const failed = (message: string) => ({ success: false as const, message })

const mapPrinterInfo = ({ name, description, isDefault, status }: PrintQueue): PrinterInfo => ({
  name,
  displayName: description || name,
  isDefault,
  status,
})

/** The channels by which the settings screen sets this machine's printers up. */
export function registerPrinterController() {
  handle("printer:list", {
    access: "canAccessSettings",
    run: async () => {
      if (!getWindows().length) return failed("No hay ventana activa")
      try {
        return { ...DONE, payload: (await listPrintQueues()).map(mapPrinterInfo) }
      } catch (error) {
        console.error("[printer:list]", error)
        return failed(errorText(error, "Error al obtener la lista de impresoras"))
      }
    },
  })
  handle("printer:get-selected", {
    access: "signed-in",
    run: () => ({ ...DONE, payload: { name: getSelectedPrinter() } }),
  })
  handle("printer:set-selected", {
    access: "canAccessSettings",
    run: ([name]) => {
      // Checked before normalizing, because normalizePrinterName turns any other type into null,
      // and a wrong value would quietly select the default printer.
      if (name !== null && typeof name !== "string")
        return failed("El nombre de impresora debe ser string o null")
      setSelectedPrinter(normalizePrinterName(name))
      return DONE
    },
  })
  handle("printer:test", {
    access: "canAccessSettings",
    run: async ([name]) => {
      try {
        // No name means the selected printer, and null the default one, even while another is
        // selected. The await keeps a rejection inside this try, so that it becomes a reply.
        return await createPrintTestWindow(
          name === undefined ? getSelectedPrinter() : normalizePrinterName(name),
        )
      } catch (error) {
        console.error("[printer:test]", error)
        return failed(errorText(error, "Error al iniciar la prueba de impresion"))
      }
    },
  })

  handle("thermal-printer:get-config", {
    access: "signed-in",
    run: () => ({ ...DONE, payload: getThermalPrinterConfig() }),
  })
  handle("thermal-printer:set-config", {
    access: "canAccessSettings",
    run: ([raw]) => {
      const config = normalizeThermalConfig(raw)
      if (!config.ok) return failed(config.error)
      // The setter stores what it is given, so only the checked value may get here, never raw.
      setThermalPrinterConfig(config.value)
      return DONE
    },
  })
  handle("thermal-printer:clear-config", {
    access: "canAccessSettings",
    run: () => {
      setThermalPrinterConfig(null)
      return DONE
    },
  })
  handle("thermal-printer:test", {
    access: "canAccessSettings",
    run: async ([raw]) => {
      // A setting that is passed along is tested without being stored, so it can be tried before
      // it is saved. Null counts as passed along and is refused, as it is not an object.
      if (raw !== undefined) {
        const config = normalizeThermalConfig(raw)
        return config.ok ? testThermalPrinterConnection(config.value) : failed(config.error)
      }
      const saved = getThermalPrinterConfig()
      if (!saved) return failed("No hay configuración de impresora térmica guardada.")
      return testThermalPrinterConnection(saved)
    },
  })
}
