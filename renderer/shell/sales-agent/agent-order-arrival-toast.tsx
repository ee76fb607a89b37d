/*
 * Shows one arrival of agent orders and asks its owner to dismiss it after nine seconds. The owner
 * holds the arrival; the only state here is whether the pointer rests on the notice, which stops
 * the clock.
 */
import { ArrowUpRight, ShoppingBag, X } from "lucide-react"
import { useEffect, useEffectEvent, useState } from "react"
import { capitalize } from "../../../common/formats/date-time.ts"
import { formatNumber } from "../../../common/formats/numbers.ts"
import { Button } from "../kit/button.tsx"
import { IconButton } from "../kit/icon-button.tsx"
import type { AgentOrderArrival } from "./agent-order-arrivals.ts"
import type { AgentOrderEventKind } from "./agent-order-events.ts"

const ARRIVAL_TOAST_MS = 9000

/**
 * An ending follows the order's reference in the sentence, hence the small first letter; without a
 * reference it stands alone and is capitalized.
 */
const NEWS: Record<AgentOrderEventKind, { title: string; ending: string }> = {
  created: { title: "Nuevo pedido del agente", ending: "está listo para que lo tomes." },
  updated: { title: "El cliente actualizó su pedido", ending: "cambió: revísalo antes de tomarlo." },
  cancelled: { title: "El cliente canceló su pedido", ending: "ya no va: no lo tomes." },
  request: { title: "El cliente pide un cambio", ending: "ya estaba tomado: revisa su solicitud." },
}

interface ArrivalNotice {
  arrival: AgentOrderArrival | null
  onOpen: () => void
  onDismiss: () => void
}

/** The last news of the agent's orders. It stays while the pointer is on it. */
export function AgentOrderArrivalToast({ arrival, onOpen, onDismiss }: ArrivalNotice) {
  const [isHeld, setHeld] = useState(false)
  // Lets the timer call the latest `onDismiss` without making it a dependency; otherwise a new
  // callback on each render would restart the nine seconds.
  const dismiss = useEffectEvent(onDismiss)
  // Tells one arrival from the next: a new stamp restarts the timer and, as the key of the inner
  // element, mounts the content afresh.
  const stamp = arrival?.stamp
  useEffect(() => {
    // A notice that vanishes under the pointer may never report that the pointer left; without
    // this reset the next one could stay held.
    if (!stamp) return setHeld(false)
    if (isHeld) return
    // When the pointer leaves, the full time runs again, not what remained of it.
    const timer = setTimeout(() => dismiss(), ARRIVAL_TOAST_MS)
    return () => clearTimeout(timer)
  }, [stamp, isHeld])

  // Must stay below the hooks, which have to run on every render.
  if (!arrival) return null
  // With a count of 3 the heading becomes "3 pedidos nuevos del agente" and the title of the kind
  // is not used, though its ending still is.
  const { kind, count, reference } = arrival
  const { title, ending } = NEWS[kind]
  return (
    <div
      role="status"
      className="arrival"
      onMouseEnter={() => setHeld(true)}
      onMouseLeave={() => setHeld(false)}
    >
      <div key={stamp}>
        <span className="tile info">
          <ShoppingBag aria-hidden />
        </span>
        <div className="min-w-0">
          <strong>{count > 1 ? `${formatNumber(count)} pedidos nuevos del agente` : title}</strong>
          <p>
            {reference ? (
              <>
                <b>{reference}</b> {ending}
              </>
            ) : (
              capitalize(ending)
            )}
          </p>
        </div>
        <IconButton icon={X} label="Cerrar aviso" onClick={onDismiss} />
        <Button variant="outline" onClick={onOpen}>
          Ver pedido
          <ArrowUpRight aria-hidden />
        </Button>
      </div>
    </div>
  )
}
