/*
 * Draws the greet button of one customer and, after it, how long ago that customer was last
 * greeted. The caller works out the state beforehand and handles the press through `onClick`, so
 * nothing is decided or sent here.
 */
import { MessageCircleHeart } from "lucide-react"
import { formatInBogota } from "../../../../common/formats/date-time.ts"
import { Button } from "../../../shell/kit/button.tsx"
import { Tooltip } from "../../../shell/kit/layers/tooltip.tsx"
import { type FollowUpButtonState, timeAgo } from "./follow-up-rules.ts"

export function FollowUpButton({
  state,
  lastAt,
  onClick,
}: {
  state: FollowUpButtonState
  /** When this customer was last greeted. */
  lastAt: string | undefined
  onClick: () => void
}) {
  // Leaves before `lastAt` is looked at, so a hidden button takes the time of the last greeting
  // with it.
  if (state.kind === "hidden") return null
  // A blocked button gives its short reason in the tooltip and the full one in its accessible
  // label; a checking one is disabled without a tooltip.
  const isBlocked = state.kind === "blocked"
  return (
    <>
      <Tooltip label={isBlocked && state.short} enabled={isBlocked} side="top" align="end">
        <Button
          variant="outline"
          size="sm"
          className="greet"
          disabled={state.kind !== "ready"}
          data-checking={state.kind === "checking"}
          aria-label={`Saludar: ${isBlocked ? state.reason : "Pedir al agente un saludo de seguimiento"}`}
          onClick={onClick}
        >
          <MessageCircleHeart aria-hidden />
          Saludar
        </Button>
      </Tooltip>
      {lastAt && (
        <small title={formatInBogota(lastAt, "D MMM YYYY, h:mm a")}>Saludado {timeAgo(lastAt)}</small>
      )}
    </>
  )
}
