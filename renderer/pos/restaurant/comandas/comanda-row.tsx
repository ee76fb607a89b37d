/*
 * Draws one order of the kitchen's list as a row that folds open to its dishes, with a button that
 * hides it or, among the hidden ones, brings it back. The row keeps no state: whether it is open,
 * its position and the present time come from the parent, and clicks go back up with the order's
 * id. Urgency is worked out from the creation time at each render and picks the classes of the
 * side rail, the position and the clock.
 */
import { Armchair, ChevronDown, Clock, EyeOff, RotateCcw, User } from "lucide-react"
import { Collapsible } from "radix-ui"
import type { MouseEvent } from "react"
import { formatCount, formatNumber } from "../../../../common/formats/numbers.ts"
import type { Comanda } from "../../../../common/sales/restaurant.ts"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { RemoveButton } from "../../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { formatTableLabel } from "../../../tickets/ticket-labels.ts"
import {
  type ComandaUrgency,
  formatComandaClock,
  formatComandaDateTime,
  formatComandaElapsed,
  getComandaUrgency,
} from "./comanda-times.ts"

const URGENCY_RAIL: Record<ComandaUrgency, string> = {
  fresh: "bg-success-fill",
  warning: "bg-warning-fill",
  urgent: "bg-destructive-fill",
}
/**
 * Unlike the rail, the clock keeps its urgency class on a hidden row too.
 */
const URGENCY_CLOCK: Record<ComandaUrgency, string> = {
  fresh: "is-good",
  warning: "is-due",
  urgent: "is-bad",
}

/** The button that is pressed goes away with its row: the keyboard stays in the list. */
const focusNeighbour = ({ currentTarget }: MouseEvent) => {
  // The button stands directly in the order's own item; the dishes' items lie beside it, so the
  // search upwards can't hit one.
  const row = currentTarget.closest("li")!
  // Of three rows, hiding the second moves on to the third, and hiding the third goes back to the
  // second. With a single row there is no neighbour, and no focus is set.
  const neighbour = row.nextElementSibling ?? row.previousElementSibling
  // Only a button that is a direct child of the row counts, so nothing inside the heading or the
  // dishes is picked.
  neighbour?.querySelector<HTMLElement>(":scope > .btn")?.focus()
}

export function ComandaRow({
  comanda: { id, ticketNumber, customerName, createdAt, lines, ...place },
  position,
  nowMs,
  isToday = true,
  expanded,
  onToggle,
  onHide,
  hiddenMode = false,
  onRestore,
}: {
  comanda: Comanda
  position: number
  /**
   * Elapsed time and urgency move on only when the parent passes a newer value; no timer runs in
   * here.
   */
  nowMs: number
  /** Only today's orders become urgent. */
  isToday?: boolean
  expanded: boolean
  /**
   * Gets the id alone, not the wanted state, so the parent has to flip `expanded` itself.
   */
  onToggle: (id: number) => void
  onHide: (id: number) => void
  /** Stands among the hidden ones, and offers to come back. */
  hiddenMode?: boolean
  onRestore: (id: number) => void
}) {
  const urgency = isToday ? getComandaUrgency(createdAt, nowMs) : "fresh"
  const table = formatTableLabel(place)
  return (
    <Collapsible.Root asChild open={expanded} onOpenChange={() => onToggle(id)}>
      <li className={joinClasses("comanda", hiddenMode && "put-away")}>
        <i aria-hidden className={joinClasses("side", !hiddenMode && URGENCY_RAIL[urgency])} />
        <Collapsible.Trigger className="head">
          <b className={joinClasses("position", !hiddenMode && urgency === "urgent" && "late")}>{position}</b>
          <span className="text">
            <span className="name">
              <strong>{ticketNumber}</strong>
              {table && (
                <Badge tone="primary" className="min-w-0" title={table}>
                  <Armchair aria-hidden className="flex-none" />
                  <Cut text={table} />
                </Badge>
              )}
            </span>
            <span className="facts">
              <User aria-hidden />
              <Cut text={customerName} />
              <span aria-hidden>·</span>
              <span
                className={joinClasses("clock", URGENCY_CLOCK[urgency])}
                title={formatComandaDateTime(createdAt)}
              >
                <Clock aria-hidden />
                {formatComandaClock(createdAt)}
              </span>
              <span>· {formatComandaElapsed(createdAt, nowMs)}</span>
            </span>
          </span>
          <span className="quiet">{formatCount(lines.length, "producto", "productos")}</span>
          <ChevronDown aria-hidden className="chev" />
        </Collapsible.Trigger>
        <RemoveButton
          {...(hiddenMode
            ? { icon: RotateCcw, label: `Restaurar ${ticketNumber}`, title: "Restaurar comanda" }
            : { icon: EyeOff, label: `Ocultar ${ticketNumber}`, title: "Ocultar comanda" })}
          size="icon"
          onClick={(event) => {
            // Goes first: once the callback has taken the row away, its neighbours can't be found
            // from it.
            focusNeighbour(event)
            ;(hiddenMode ? onRestore : onHide)(id)
          }}
        />
        <Collapsible.Content className="fold-body">
          {lines.length === 0 ? (
            <p className="quiet">Sin productos</p>
          ) : (
            <ul>
              {lines.map(({ name, quantity, note }, index) => (
                <li key={index}>
                  <b>{formatNumber(quantity, 4)}×</b>
                  <span>
                    {name}
                    {note && <em className="is-due">{note}</em>}
                  </span>
                </li>
              ))}
            </ul>
          )}
        </Collapsible.Content>
      </li>
    </Collapsible.Root>
  )
}
