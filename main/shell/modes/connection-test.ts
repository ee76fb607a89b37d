/*
 * Asks a server for its health within 5000 ms and turns the outcome into a result for the windows.
 * An HTTP answer is judged by its status and payload, while anything thrown becomes a Spanish
 * sentence chosen by the code of the error underneath.
 */
import type { ConnectionTestResult } from "../../../common/machine/connection.ts"
import { askHealth } from "../network/health-probe.ts"

const TIME_LIMIT_MS = 5000

const NO_ROUTE = "No hay camino hasta el servidor. Revisa la red."
const UNKNOWN_HOST = "No se encontró ningún equipo con ese nombre"
const FAILURES: Record<string, string> = {
  ERR_INVALID_URL: "La dirección no es válida",
  ECONNREFUSED: "Conexión rechazada: Tendalix no está abierto en ese equipo o usa otro puerto",
  ECONNRESET: "El servidor cortó la conexión",
  UND_ERR_SOCKET: "El servidor cortó la conexión",
  EHOSTUNREACH: NO_ROUTE,
  ENETUNREACH: NO_ROUTE,
  ENOTFOUND: UNKNOWN_HOST,
  EAI_AGAIN: UNKNOWN_HOST,
}

function describeFetchError(error: Error): string {
  // A timeout is told by its name: the code of a DOMException is a number, which the table doesn't
  // hold.
  if (error.name === "TimeoutError") return `El servidor no respondió en ${TIME_LIMIT_MS / 1000} segundos`
  // fetch keeps the network error in cause, where a code such as ECONNREFUSED is found. An error
  // without a cause is read itself, and one without a code shows its message.
  const { code = "", message } = (error.cause ?? error) as NodeJS.ErrnoException
  return FAILURES[code] ?? `No se pudo conectar (${code || message})`
}

const textOr = <Fallback>(value: unknown, fallback: Fallback) =>
  typeof value === "string" ? value : fallback

/** Whether a server answers at the address, and who it is. Never fails. */
export async function testConnection(url: string): Promise<ConnectionTestResult> {
  const start = Date.now()
  console.log(`[testConnection] Probando ${url}/health`)
  try {
    const { ok, status, payload } = await askHealth(url, TIME_LIMIT_MS)
    const latencyMs = Date.now() - start
    if (!ok) {
      console.log(`[testConnection] HTTP ${status} en ${latencyMs}ms`)
      return { success: false, error: `HTTP ${status}` }
    }
    console.log(`[testConnection] OK ${latencyMs}ms`)
    // A good status without a payload still counts as a connection, only without serverInfo.
    if (!payload) return { success: true, latencyMs }
    const serverInfo = {
      hostname: textOr(payload.hostname, "desconocido"),
      ipv4: textOr(payload.ipv4, null),
      platform: textOr(payload.platform, "desconocido"),
    }
    return { success: true, latencyMs, serverInfo }
  } catch (failure) {
    const error = describeFetchError(failure as Error)
    console.log(`[testConnection] Falló tras ${Date.now() - start}ms: ${error}`)
    return { success: false, error }
  }
}
