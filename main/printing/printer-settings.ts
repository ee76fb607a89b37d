/*
 * Checks, stores and reads back which printers this machine uses: one for tickets and one queue
 * for whole pages. What a window sends passes a strict check that gives a tidy setting or a
 * message, while what the store holds is read leniently and becomes null if it can't be
 * understood. The setters check nothing, so callers normalize first.
 */
import type { ThermalPrinterConfig } from "../../common/printing/printers.ts"
import {
  getSetting,
  getTextSetting,
  removeSetting,
  setSetting,
} from "../../platform/storage/settings-store.ts"

const THERMAL_PRINTER = "thermal_printer"
const SELECTED_PRINTER = "selected_printer"

const DEFAULT_PORT = 9100
const IPV4_REGEX = /^\d{1,3}(\.\d{1,3}){3}$/

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value)

const trimmed = (value: unknown) => (typeof value === "string" ? value.trim() : "")

/** Null stands for the default printer of the operating system. */
export const normalizePrinterName = (raw: unknown): string | null => trimmed(raw) || null

/** Lenient, because older versions stored a network printer without a mode or a port. */
function normalizeStoredThermalConfig(raw: unknown): ThermalPrinterConfig | null {
  if (!isRecord(raw)) return null
  const { mode, ip, port, printerName } = raw
  // Anything but an exact "star" reads as epson, even "STAR".
  const brand = raw.brand === "star" ? "star" : "epson"
  // An ip alone is enough for a network printer, on port 9100. A mode that is set but unknown
  // gives null, even beside an ip.
  if (mode === "network" || (!mode && typeof ip === "string")) {
    return {
      mode: "network",
      brand,
      ip: typeof ip === "string" ? ip : "",
      port: typeof port === "number" ? port : DEFAULT_PORT,
    }
  }
  if (mode === "usb")
    return { mode, brand, printerName: typeof printerName === "string" ? printerName : null }
  return null
}

type Checked = { ok: true; value: ThermalPrinterConfig } | { ok: false; error: string }

/** Strict, for what a window sends. */
export function normalizeThermalConfig(raw: unknown): Checked {
  const refuse = (error: string): Checked => ({ ok: false, error })
  if (!isRecord(raw)) return refuse("La configuración debe ser un objeto.")
  const { mode } = raw
  const brand = trimmed(raw.brand).toLowerCase()
  if (brand !== "epson" && brand !== "star") return refuse("Marca inválida. Valores permitidos: epson, star.")
  if (mode === "usb")
    return { ok: true, value: { mode, brand, printerName: normalizePrinterName(raw.printerName) } }
  if (mode !== "network") return refuse("Modo inválido. Valores permitidos: usb, network.")

  const typed = trimmed(raw.ip)
  if (!IPV4_REGEX.test(typed)) return refuse("IP inválida. Formato esperado: 192.168.0.100")
  // The system would read "050" as an octal 40, and print in another room.
  const ip = typed.split(".").map(Number).join(".")
  // The port may come as text: "9100" becomes 9100. An empty text becomes 0 and an absent port
  // NaN, and both are refused below.
  const port = Number(raw.port)
  if (!Number.isInteger(port) || port < 1 || port > 65535)
    return refuse("Puerto inválido. Debe estar entre 1 y 65535.")
  // Built anew from the checked fields, so whatever else the window sent is not stored.
  return { ok: true, value: { mode, brand, ip, port } }
}

export const getThermalPrinterConfig = () => normalizeStoredThermalConfig(getSetting(THERMAL_PRINTER))

export const setThermalPrinterConfig = (config: ThermalPrinterConfig | null) =>
  config ? setSetting(THERMAL_PRINTER, config) : removeSetting(THERMAL_PRINTER)

/** The queue that prints whole pages; null for the default one. */
export const getSelectedPrinter = () => getTextSetting(SELECTED_PRINTER) ?? null

export const setSelectedPrinter = (name: string | null) => setSetting(SELECTED_PRINTER, name)
