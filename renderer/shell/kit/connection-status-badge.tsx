/*
 * Shows the state of a connection as a coloured badge with icon and label. As a status region it
 * has a change of state read out without interrupting.
 */
import { CircleCheck, LoaderCircle, TriangleAlert, WifiOff } from "lucide-react"
import { Badge } from "./badge.tsx"

const STATES = {
  connecting: { label: "Conectando…", tone: "info", icon: LoaderCircle },
  stable: { label: "Conectado", tone: "good", icon: CircleCheck },
  unstable: { label: "Inestable", tone: "due", icon: TriangleAlert },
  down: { label: "Sin conexión", tone: "bad", icon: WifiOff },
} as const

export type ConnectionState = keyof typeof STATES

export function ConnectionStatusBadge({
  state,
  latencyMs,
}: {
  state: ConnectionState
  /**
   * Appears only while stable, as in "Conectado · 42ms". Null and undefined leave it out, but 0 is
   * shown.
   */
  latencyMs?: number | null
}) {
  const { label, tone, icon: Icon } = STATES[state]
  return (
    <Badge tone={tone} role="status">
      <Icon aria-hidden className={state === "connecting" ? "animate-spin" : undefined} />
      {label}
      {state === "stable" && latencyMs != null && ` · ${latencyMs}ms`}
    </Badge>
  )
}
