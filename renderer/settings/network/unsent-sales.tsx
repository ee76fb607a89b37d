import { Alert } from "../../shell/kit/alert.tsx"
import { useOutboxStatus } from "../../shell/status/outbox-status.ts"

/** What waits on this machine for its present server is sent to no other one. */
export function UnsentSales() {
  const status = useOutboxStatus()
  if (!status?.pending) return null
  const { pending } = status
  return (
    <Alert variant="warning">
      {pending === 1
        ? "Hay 1 venta sin sincronizar en este equipo. No se enviará a ningún otro servidor."
        : `Hay ${pending} ventas sin sincronizar en este equipo. No se enviarán a ningún otro servidor.`}
    </Alert>
  )
}
