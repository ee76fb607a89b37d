import { useEffect } from "react"
import type { OutboxKind } from "../../../common/sales/outbox.ts"
import { bridge } from "../../shell/bridge.ts"
import { useRefreshPOSData } from "../../shell/operations/refresh.ts"

const LABELS: Record<OutboxKind, string> = {
  "order:create": "el pedido",
  "payment:process": "el cobro",
  "ticket:edit": "la edición",
}

/** Follows what the outbox replays: the till reads again, and says so when the server refused something for good. */
export function useOutboxReconciler() {
  const refresh = useRefreshPOSData()
  useEffect(() => bridge().outbox.onSynced(refresh), [refresh])
  useEffect(
    () =>
      bridge().outbox.onFailed(({ kind, reason }) => {
        refresh()
        bridge().dialog.alert(
          `No se pudo sincronizar ${LABELS[kind]} pendiente: ${reason.replace(/\.$/, "")}. La operación fue revertida; vuelve a registrarla.`,
          "error",
          "Sincronización fallida",
        )
      }),
    [refresh],
  )
}
