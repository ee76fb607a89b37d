/*
 * Warns of sales that this machine's server does not have yet, and says what they wait for. The
 * count, the tone and the sentences all come from one status, which useOutboxStatus keeps asking
 * for.
 */
import { CloudUpload } from "lucide-react"
import type { OutboxStatus } from "../../../common/sales/outbox.ts"
import { Badge } from "../kit/badge.tsx"
import { useOutboxStatus } from "./outbox-status.ts"

/** What waits says who or what it waits for. */
function describeWaiting({ awaitingSignIn, otherServers, refused, refusedToOthers }: OutboxStatus): string {
  const causes = [
    ...awaitingSignIn.map(
      (name) =>
        `${name} debe iniciar sesión en este equipo, con permiso para vender, para enviar sus ventas.`,
    ),
    ...refusedToOthers.map(
      (name) => `${name} debe iniciar sesión en este equipo: el servidor rechazó parte de lo que vendió.`,
    ),
    ...otherServers.map((address) => `Hay ventas que esperan al servidor ${address}.`),
    ...(refused > 0
      ? [
          "El servidor rechazó parte de lo vendido: el punto de venta lo explica en cuanto su carrito esté vacío.",
        ]
      : []),
  ]
  // With no cause listed, only the connection is awaited, and nobody has to act.
  return causes.join(" ") || "Se sincronizará al recuperar la conexión."
}

/** Sales of this machine that their server does not have yet; nothing while there are none. */
export function OutboxBadge() {
  const status = useOutboxStatus()
  const count = status ? status.pending + status.refused + status.refusedToOthers.length : 0
  if (!status || count === 0) return null
  // A count above `pending` means that something was refused. With 3 pending and 1 refused, 4 > 3
  // turns the badge bad and puts the causes in its text; while nobody is needed, the explanation
  // stays in the title.
  const needsSomebody =
    count > status.pending || status.awaitingSignIn.length + status.otherServers.length > 0
  const waiting = describeWaiting(status)
  return (
    <Badge role="status" tone={needsSomebody ? "bad" : "due"} className="min-w-0" title={waiting}>
      <CloudUpload aria-hidden className="flex-none" />
      <span className="cut">
        {count} sin sincronizar{needsSomebody && ` · ${waiting}`}
      </span>
    </Badge>
  )
}
