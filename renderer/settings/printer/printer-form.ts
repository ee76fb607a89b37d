import { z } from "zod"
import type { ThermalPrinterConfig } from "../../../common/printing/printers.ts"

const brand = z.enum(["epson", "star"])
const isIpv4 = (text: string) =>
  /^\d{1,3}(\.\d{1,3}){3}$/.test(text) && text.split(".").every((group) => Number(group) <= 255)

/** Only what the chosen mode needs is checked: nobody sees the fields of the other. */
export const thermalPrinterSchema = z.discriminatedUnion("mode", [
  z.object({
    mode: z.literal("usb"),
    brand,
    ip: z.string(),
    port: z.any(),
    printerName: z.string().nullable(),
  }),
  z.object({
    mode: z.literal("network"),
    brand,
    ip: z.string().refine(isIpv4, "Formato inválido. Ej: 192.168.0.100"),
    port: z
      .number("Puerto debe ser numérico")
      .int("Puerto debe ser entero")
      .min(1, "Mínimo 1")
      .max(65535, "Máximo 65535"),
    printerName: z.string().nullable(),
  }),
])

export interface PrinterValues {
  mode: "usb" | "network"
  brand: "epson" | "star"
  ip: string
  port: number
  /** Null is the default printer of the operating system. */
  printerName: string | null
}

const defaultThermalPrinterValues: PrinterValues = {
  mode: "usb",
  brand: "epson",
  ip: "",
  port: 9100,
  printerName: null,
}

export const toValues = (saved: ThermalPrinterConfig | null): PrinterValues => ({
  ...defaultThermalPrinterValues,
  ...saved,
})

/** The fields of the other mode stay behind, whatever they hold. */
export const toConfig = ({ mode, brand, ip, port, printerName }: PrinterValues): ThermalPrinterConfig =>
  mode === "network" ? { mode, brand, ip, port } : { mode, brand, printerName }
