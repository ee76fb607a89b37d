/*
 * Draws one large button with an icon, a name and a line of detail, showing a spinner in the
 * icon's place while busy.
 */
import type { LucideIcon } from "lucide-react"
import { Spinner } from "../kit/spinner.tsx"

export const ShareChoice = ({
  icon: Icon,
  name,
  detail,
  tooltip,
  disabled,
  busy,
  onChoose,
}: {
  icon: LucideIcon
  name: string
  detail: string
  tooltip?: string
  /**
   * Told by `aria-disabled` and a missing click handler, not by the native attribute, so the
   * button can still take the focus.
   */
  disabled: boolean
  busy: boolean
  onChoose: () => void
}) => (
  <button
    type="button"
    className="share-choice"
    title={tooltip}
    aria-disabled={disabled}
    aria-busy={busy}
    onClick={disabled ? undefined : onChoose}
  >
    <span className="tile lg info">{busy ? <Spinner /> : <Icon aria-hidden />}</span>
    <span>
      <strong>{name}</strong>
      <small>{detail}</small>
    </span>
  </button>
)
