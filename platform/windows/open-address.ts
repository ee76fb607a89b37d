/*
 * Hands an address to the system's own opener as a separate process, once its scheme is found in a
 * short list; refusals and failed starts are only logged.
 */
import { spawn } from "node:child_process"

const schemes = new Set(["http:", "https:", "mailto:", "tel:"])

function openingCommand(url: string): [command: string, ...values: string[]] {
  switch (process.platform) {
    case "win32":
      return ["rundll32", "url.dll,FileProtocolHandler", url]
    case "darwin":
      return ["open", url]
    default:
      return ["xdg-open", url]
  }
}

/** Opens a web, mail or telephone address in the program that this user has chosen for it. */
export function openAddress(address: string): void {
  const url = URL.parse(address)
  if (!url || !schemes.has(url.protocol)) {
    console.error("[ventanas] No se abre esta dirección:", address)
    return
  }
  const [command, ...values] = openingCommand(url.href)
  const opener = spawn(command, values, { stdio: "ignore", detached: true })
  // Without a listener, a missing opener would surface as an uncaught exception.
  opener.once("error", (error) => console.error("[ventanas] No se pudo abrir la dirección:", error.message))
  opener.unref()
}
