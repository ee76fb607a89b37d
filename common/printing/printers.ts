type PrinterBrand = "epson" | "star"

/** The one receipt printer of this machine. */
export type ThermalPrinterConfig =
  | { mode: "network"; brand: PrinterBrand; ip: string; port: number }
  /** Through a print queue of the operating system; null is its default one. */
  | { mode: "usb"; brand: PrinterBrand; printerName: string | null }

/** A print queue of the operating system. */
export interface PrinterInfo {
  name: string
  displayName: string
  isDefault: boolean
  /** In the operating system's own words or numbers. */
  status: string | number
}

/** The answer of every print and every printer test. */
export type PrintResult =
  | { success: true }
  /** `isForSettings`: the message sends people there, and not everybody gets in. */
  | { success: false; message: string; isForSettings?: true }
