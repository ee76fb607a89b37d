import { useEffect, useState } from "react"
import { useLocation, useNavigate } from "react-router"
import { useProfile } from "../profile/profile.ts"
import { AGENT_ORDERS_REPORT_PATH, useAgentOrdersAccess } from "./agent-access.ts"
import {
  type AgentOrderEventKind,
  agentOrderEventOf,
  createEventDeduper,
  isOtherBranchEvent,
} from "./agent-order-events.ts"
import {
  otherBranchSystemNotification,
  showAgentSystemNotification,
  showSystemNotification,
} from "./agent-order-notice.ts"

/** What the notice in the window says. */
export interface AgentOrderArrival {
  kind: AgentOrderEventKind
  /** How many new orders it sums up. */
  count: number
  reference: string
  /** A new one makes a new notice. */
  stamp: number
}

/** Tells whoever looks after the agent's orders of each that arrives or changes. */
export function useAgentOrderArrivals() {
  const [arrival, setArrival] = useState<AgentOrderArrival | null>(null)
  const [isNew] = useState(() => createEventDeduper())
  const canSee = useAgentOrdersAccess()
  const companyId = useProfile((profile) => profile.companyProfile?.primary?.id)
  const navigate = useNavigate()
  const onReport = useLocation().pathname.startsWith(AGENT_ORDERS_REPORT_PATH)

  // Whoever looks at the orders needs no notice of them.
  useEffect(() => {
    if (onReport) setArrival(null)
  }, [onReport])

  const handleAgentOrderEvent = (payload: unknown) => {
    const event = agentOrderEventOf(payload)
    if (!event || !canSee || !isNew(event)) return
    if (isOtherBranchEvent(event, companyId)) {
      void showSystemNotification(otherBranchSystemNotification(event))
      return
    }
    void showAgentSystemNotification(event)
    if (onReport) return
    const { kind, reference } = event
    const stamp = Date.now()
    setArrival((last) => {
      const isOneMore = kind === "created" && last?.kind === "created"
      return { kind, reference, stamp, count: isOneMore ? last.count + 1 : 1 }
    })
  }

  const onDismiss = () => setArrival(null)
  const onOpen = () => {
    onDismiss()
    navigate(AGENT_ORDERS_REPORT_PATH)
  }
  return { handleAgentOrderEvent, notice: { arrival, onOpen, onDismiss } }
}
