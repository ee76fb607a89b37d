/*
 * Asks the server's health route every 30 seconds and shows a badge while the first answer is
 * awaited or the last one was bad; a server that answers well shows nothing.
 */
import { useQuery } from "@tanstack/react-query"
import { Wifi, WifiOff } from "lucide-react"
import { getBaseUrl } from "../http/base-url.ts"

const CHECK_EVERY_MS = 30_000
const TIME_LIMIT_MS = 5000

/**
 * A refused connection, a timeout and an error status all end as false, so a lost server reaches
 * the query as data and not as a failure.
 */
const isServerAnswering = () =>
  fetch(`${getBaseUrl()}/health`, { signal: AbortSignal.timeout(TIME_LIMIT_MS) })
    .then(({ ok }) => ok)
    .catch(() => false)

/** Whether the business API answers this window, whatever the back end has heard of it. */
const useServerConnection = () => {
  const { data: isAnswering } = useQuery({
    queryKey: ["server-connection"],
    queryFn: isServerAnswering,
    staleTime: 0,
    gcTime: 0,
    refetchInterval: CHECK_EVERY_MS,
    refetchOnWindowFocus: true,
  })
  // Undefined means that no check has ended yet; later checks keep the last answer on show while
  // they run.
  if (isAnswering === undefined) return "checking"
  return isAnswering ? "connected" : "disconnected"
}

export function ServerStatusBadge() {
  const status = useServerConnection()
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
