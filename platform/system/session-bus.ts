import { createRequire } from "node:module"
import type { MessageBus } from "dbus-native"

let open: MessageBus | undefined

/** The bus over which the programs of a Linux desktop talk; none without a desktop session. */
export function getSessionBus(): MessageBus | undefined {
  if (process.platform !== "linux" || !process.env.DBUS_SESSION_BUS_ADDRESS) return undefined
  if (open) return open
  try {
    // Loaded at first use: it brings more files than the rest of the platform.
    const { sessionBus }: typeof import("dbus-native") = createRequire(import.meta.url)("dbus-native")
    const bus = sessionBus({ timeout: 5000, plainValues: true })
    // A session that has ended fails each call made meanwhile; the next call tries a new connection.
    bus.connection.on("error", () => {})
    bus.connection.on("close", () => {
      if (open === bus) open = undefined
    })
    open = bus
  } catch (error) {
    console.warn("[escritorio] Sin conexión con el escritorio:", (error as Error).message)
  }
  return open
}
