/*
 * Shows a floating button that leads to the assistant, with a pulse that draws the eye at first.
 * The host asks for lender mode before anything else, so the button, its timer and its use of the
 * assistant's status exist only outside that mode.
 */
import { Sparkle, Sparkles } from "lucide-react"
import { useEffect, useState } from "react"
import { useLocation, useNavigate } from "react-router"
import { useIsLenderMode } from "../../../shell/profile/profile.ts"
import { isUnder } from "../../../shell/routing/business-mode-rule.ts"
import { useAiStatus } from "./ai-status.ts"

const AI_ROUTE = "/dashboard/ai"
const ATTENTION_MS = 6000

/** The way to the assistant from every page of the dashboard. */
export function AssistantFab() {
  const { status } = useAiStatus()
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const [callsAttention, setCallsAttention] = useState(true)
  // The pulse ends after six seconds or when the pointer reaches the button, whichever is first.
  // Clearing the timer on unmount keeps it from setting state later.
  useEffect(() => {
    const timer = setTimeout(() => setCallsAttention(false), ATTENTION_MS)
    return () => clearTimeout(timer)
  }, [])

  // Stands after the hooks, which must run in each render. While no status is known the button
  // stays hidden, as it does on the assistant's own page.
  if (!status?.enabled || isUnder(pathname, AI_ROUTE)) return null
  return (
    <div className="assistant-fab">
      <span className="caption" aria-hidden>
        Pregúntale a <b>Ixel</b>
      </span>
      <button
        type="button"
        aria-label="Abrir el asistente Ixel"
        title="Pregúntale a Ixel"
        onPointerEnter={() => setCallsAttention(false)}
        onClick={() => navigate(AI_ROUTE)}
      >
        {callsAttention && <i className="pulse" />}
        <i className="glow" />
        <Sparkles aria-hidden />
        <Sparkle className="star" aria-hidden />
        <Sparkle className="star" aria-hidden />
      </button>
    </div>
  )
}

/** A money lender's dashboard has no assistant. */
export const AssistantFabHost = () => (useIsLenderMode() ? null : <AssistantFab />)
