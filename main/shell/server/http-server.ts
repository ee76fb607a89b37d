import { createServer, type Server } from "node:http"
import { getAppMode } from "../../service-access/machine/machine-settings.ts"
import { SERVER_CONFIG } from "../../service-access/machine/server-config.ts"
import { createApp } from "../../service-access/rest/application.ts"
import { announceMdnsService, withdrawMdnsService } from "../network/mdns.ts"
import { MOUNT_TABLE } from "./mount-table.ts"

/** How long a stop lets requests finish that are under way; a sale takes a fraction of it. */
const GRACE_MS = 3000

let running: Server | undefined
let takenPort: number | undefined

export const isHttpServerRunning = () => running !== undefined

/** The port on which the last start found another program listening. */
export const getTakenPort = () => takenPort

/** Returns at once; the listener comes up, or says in the log why it did not, moments later. */
export function startHttpServer(): void {
  const { enabled, port } = SERVER_CONFIG
  if (!enabled) {
    console.log("[HTTP] Servidor deshabilitado (ENABLE_HTTP_SERVER=false)")
    return
  }
  if (running) {
    console.log("[HTTP] Servidor ya está corriendo, se omite reinicio")
    return
  }
  const server = createServer(createApp(MOUNT_TABLE))
  running = server
  takenPort = undefined
  server.on("error", (error: NodeJS.ErrnoException) => {
    if (error.code === "EADDRINUSE") {
      console.error(`[HTTP] Puerto ${port} en uso. Cambia HTTP_SERVER_PORT.`)
      takenPort = port
    } else console.error("[HTTP] Error al iniciar servidor:", error)
    if (running === server && !server.listening) running = undefined
  })
  server.listen(port, "0.0.0.0", () => {
    console.log(`[HTTP] Servidor escuchando en http://localhost:${port}`)
    if (getAppMode() === "server") announceMdnsService(port)
  })
}

/** Never fails, and is harmless when nothing listens. */
export async function stopHttpServer(): Promise<void> {
  const server = running
  running = takenPort = undefined
  if (!server) return
  // A connection that is kept alive goes as soon as its last request was answered.
  const sweeping = setInterval(() => server.closeIdleConnections(), 20)
  const cutting = setTimeout(() => server.closeAllConnections(), GRACE_MS)
  await Promise.all([new Promise((resolve) => server.close(resolve)), withdrawMdnsService()])
  clearInterval(sweeping)
  clearTimeout(cutting)
}
