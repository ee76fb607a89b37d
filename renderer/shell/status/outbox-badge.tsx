import { useQuery } from "@tanstack/react-query"
import { CloudUpload } from "lucide-react"
import type { OutboxStatus } from "../../../common/sales/outbox.ts"
import { bridge } from "../bridge.ts"
import { Badge } from "../kit/badge.tsx"

/** What waits says who or what it waits for. */
function describeWaiting({ awaitingSignIn, otherServers }: OutboxStatus): string {
  const causes = [
    ...awaitingSignIn.map((name) => `${name} debe iniciar sesión en este equipo para enviar sus ventas.`),
    ...otherServers.map((address) => `Hay ventas que esperan al servidor ${address}.`),
  ]
  return causes.join(" ") || "Se sincronizará al recuperar la conexión."
}

/** Sales of this machine that their server does not have yet; nothing while there are none. */
export function OutboxBadge() {
  const { data: status } = useQuery({
    queryKey: ["outbox-status"],
    queryFn: () => bridge().outbox.getStatus(),
    refetchInterval: 2000,
  })
  if (!status?.pending) return null
  const needsSomebody = status.awaitingSignIn.length + status.otherServers.length > 0
  const waiting = describeWaiting(status)
  return (
    <Badge role="status" tone={needsSomebody ? "bad" : "due"} className="min-w-0" title={waiting}>
      <CloudUpload aria-hidden className="flex-none" />
      <span className="cut">
        {status.pending} sin sincronizar{needsSomebody && ` · ${waiting}`}
      </span>
    </Badge>
  )
}
