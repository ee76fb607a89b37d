/*
 * Draws one alert as a list item: icon, title, time, message, chips, and a button to mark it as
 * read while it is unread. Words and tone come from the alert through titleOf and toneOf, and the
 * time through compactTime. The row keeps no state and does no work of its own; the parent decides
 * where it leads, whether it is busy and what a click does.
 */
import {
  Ban,
  Bell,
  Check,
  type LucideIcon,
  MessageSquareWarning,
  PencilLine,
  Receipt,
  ShoppingBag,
  Store,
  UserX,
} from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { Badge } from "../kit/badge.tsx"
import { Button } from "../kit/button.tsx"
import { Cut } from "../kit/cut.tsx"
import { joinClasses } from "../kit/join-classes.ts"
import { type AlertTone, type AppAlert, titleOf, toneOf } from "./alert-presentation.ts"
import { compactTime } from "./alert-times.ts"

/**
 * Being a Record over AlertTone, this table stops compiling when a tone is added without an icon.
 * Only the colour may be left out, as neutral does.
 */
const TONE: Record<AlertTone, { Icon: LucideIcon; colour?: string }> = {
  order: { Icon: ShoppingBag, colour: "primary" },
  "order-updated": { Icon: PencilLine, colour: "info" },
  "order-cancelled": { Icon: Ban, colour: "bad" },
  "order-request": { Icon: MessageSquareWarning, colour: "due" },
  expense: { Icon: Receipt, colour: "violet" },
  customer: { Icon: UserX, colour: "good" },
  neutral: { Icon: Bell },
}

/**
 * Opening is an empty button beside the content, not a wrapper around it, because HTML does not
 * allow the mark-as-read button to sit inside another button. Being empty, it needs its
 * aria-label, made of title and message. Without onOpen it is not drawn, and the row can still be
 * marked as read.
 */
export function NotificationRow({
  alert,
  branchName,
  isMarking,
  onOpen,
  onMarkRead,
}: {
  alert: AppAlert
  /**
   * Null when the alert belongs to the current branch or its branch cannot be told; the branch
   * chip is then left out.
   */
  branchName: string | null
  /**
   * Concerns this row alone, so that marking one alert does not show the others as busy.
   */
  isMarking: boolean
  /** Absent when the alert leads nowhere. */
  onOpen?: () => void
  onMarkRead: () => void
}) {
  const { Icon, colour } = TONE[toneOf(alert)]
  const title = titleOf(alert)
  // The payload may be null, hence the empty object. The message falls back to "" because it goes
  // into the aria-label, where a missing one would be read out as "undefined".
  const { message = "", reference, total } = alert.payload ?? {}
  return (
    <li className={joinClasses("notification", !alert.is_read && "unread")}>
      {onOpen && (
        <button type="button" className="opens" aria-label={`${title}. ${message}`} onClick={onOpen} />
      )}
      <i className={joinClasses("tile", colour)}>
        <Icon aria-hidden />
      </i>
      <div className="min-w-0 flex-1">
        <div className="flex items-baseline justify-between gap-3">
          <Cut as="b" text={title} />
          <time dateTime={alert.triggered_at}>{compactTime(alert.triggered_at)}</time>
        </div>
        <p title={message}>{message}</p>
        {(reference || branchName) && (
          <div className="chips mt-1.5">
            {branchName && (
              <Badge tone="primary" title="Pasó en otra sucursal: cámbiate a ella para abrir el pedido.">
                <Store aria-hidden />
                {branchName}
              </Badge>
            )}
            {reference && <Badge>{reference}</Badge>}
            {typeof total === "number" && (
              <span className="money text-xs font-semibold">{formatCurrency(total)}</span>
            )}
          </div>
        )}
      </div>
      {!alert.is_read && (
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label="Marcar como leída"
          title="Marcar como leída"
          busy={isMarking}
          onClick={onMarkRead}
        >
          <Check aria-hidden />
        </Button>
      )}
    </li>
  )
}
