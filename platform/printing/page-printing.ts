import type { AppWindow } from "../windows/window.ts"
import { sendToCups } from "./print-queues.ts"

export interface Paper {
  /** Millimetres, or a format by name. Letter unless given. */
  size?: "Letter" | "Legal" | "A4" | { width: number; height: number }
  landscape?: boolean
  /** Millimetres on every side; none unless given. */
  margin?: number
}

/** The page of a window as a PDF document, backgrounds included. */
export async function printToPdf(window: AppWindow, paper: Paper = {}): Promise<Uint8Array> {
  const { size = "Letter", landscape = false, margin = 0 } = paper
  const page = await window.page()
  const side = `${margin}mm`
  return page.pdf({
    ...(typeof size === "string"
      ? { format: size }
      : { width: `${size.width}mm`, height: `${size.height}mm` }),
    landscape,
    margin: { top: side, right: side, bottom: side, left: side },
    printBackground: true,
  })
}

/**
 * Prints the page of a window without any question, on the named printer or on the system's default one. Fails with
 * the printing system's own reason.
 */
export async function printSilently(
  window: AppWindow,
  paper: Paper = {},
  printer?: string | null,
): Promise<void> {
  if (process.platform === "win32")
    throw new Error("Imprimir una página sin diálogo no está disponible en Windows")
  const { size = "Letter" } = paper
  const media = typeof size === "string" ? size : `Custom.${size.width}x${size.height}mm`
  await sendToCups(await printToPdf(window, paper), `media=${media}`, printer)
}
