import { Wifi, WifiOff } from "lucide-react"
import { useCallback, useEffect, useState } from "react"
import { getBaseUrl } from "../http/base-url.ts"

const CHECK_EVERY_MS = 30_000
const TIME_LIMIT_MS = 5000

/** Whether the business API answers this window, whatever the back end has heard of it. */
export const useServerConnection = (intervalMs = CHECK_EVERY_MS) => {
  const [status, setStatus] = useState<"checking" | "connected" | "disconnected">("checking")
  const checkNow = useCallback(async () => {
    const isAnswered = await fetch(`${getBaseUrl()}/health`, { signal: AbortSignal.timeout(TIME_LIMIT_MS) })
      .then(({ ok }) => ok)
      .catch(() => false)
    setStatus(isAnswered ? "connected" : "disconnected")
  }, [])

  useEffect(() => {
    checkNow()
    const timer = setInterval(checkNow, intervalMs)
    return () => clearInterval(timer)
  }, [checkNow, intervalMs])
  return { status, checkNow }
}

export function ServerStatusBadge() {
  const { status } = useServerConnection()
  if (status === "connected") return null
  return status === "checking" ? (
    <span>
      <Wifi className="breathing" aria-hidden />
      Verificando...
    </span>
  ) : (
    <span className="is-bad" role="status">
      <WifiOff aria-hidden />
      Servidor desconectado
    </span>
  )
}
