import { Armchair, Check, ChevronDown, Clock, RotateCcw, User } from "lucide-react"
import { Collapsible } from "radix-ui"
import type { MouseEvent, ReactNode } from "react"
import { formatCount, formatNumber } from "../../../../common/formats/numbers.ts"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { formatTableLabel } from "../../../tickets/ticket-labels.ts"
import {
  type ComandaUrgency,
  formatComandaClock,
  formatComandaDateTime,
  formatComandaElapsed,
  getComandaUrgency,
} from "./comanda-times.ts"
import type { KitchenOrder } from "./paid-comandas.ts"
import { without } from "./put-aways.ts"

const URGENCY_RAIL: Record<ComandaUrgency, string> = {
  fresh: "bg-success-fill",
  warning: "bg-warning-fill",
  urgent: "bg-destructive-fill",
}
const URGENCY_CLOCK: Record<ComandaUrgency, string> = {
  fresh: "is-good",
  warning: "is-due",
  urgent: "is-bad",
}

/** The button that is pressed goes away with its row: the keyboard stays in the list. */
const focusNeighbour = ({ currentTarget, detail }: MouseEvent) => {
  const row = currentTarget.closest("li")!
  const neighbour = row.nextElementSibling ?? row.previousElementSibling
  // Under a finger the list stays where it is.
  neighbour?.querySelector<HTMLElement>(":scope > .btn")?.focus({ preventScroll: detail > 0 })
}

function Dish({
  name,
  quantity,
  note,
  mark,
  isRemoved = false,
}: KitchenOrder["lines"][number] & { mark?: ReactNode; isRemoved?: boolean }) {
  return (
    <li>
      <b>{formatNumber(quantity, 4)}×</b>
      <span>
        {isRemoved ? <s>{name}</s> : name}
        {mark && <> {mark}</>}
        {note && <em className="is-due">{note}</em>}
      </span>
    </li>
  )
}

export function ComandaRow({
  comanda: {
    id,
    ticketNumber,
    customerName,
    createdAt,
    lines,
    added = [],
    removed = [],
    notes,
    isPaid,
    isOnCredit,
    ...place
  },
  position,
  nowMs,
  isToday = true,
  expanded,
  onToggle,
  onHide,
  hiddenMode = false,
  onRestore,
}: {
  comanda: KitchenOrder
  position: number
  nowMs: number
  /** Only today's orders become urgent. */
  isToday?: boolean
  expanded: boolean
  onToggle: (id: number) => void
  onHide: (id: number) => void
  /** Stands among the hidden ones, and offers to come back. */
  hiddenMode?: boolean
  onRestore: (id: number) => void
}) {
  const urgency = isToday ? getComandaUrgency(createdAt, nowMs) : "fresh"
  const table = formatTableLabel(place)
  const first = without(lines, added)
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
              {isPaid && (
                <Badge tone={isOnCredit ? "due" : "good"}>{isOnCredit ? "A crédito" : "Pagado"}</Badge>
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
        <Button
          variant="outline"
          size="lg"
          aria-label={`${hiddenMode ? "Restaurar" : "Listo"} ${ticketNumber}`}
          title={hiddenMode ? "Restaurar comanda" : "Ya está preparado: ocultar comanda"}
          onClick={(event) => {
            // The second half of a double click would put away the one that has moved up.
            if (event.detail > 1) return
            focusNeighbour(event)
            ;(hiddenMode ? onRestore : onHide)(id)
          }}
        >
          {hiddenMode ? <RotateCcw aria-hidden /> : <Check aria-hidden />}
          {hiddenMode ? "Restaurar" : "Listo"}
        </Button>
        <Collapsible.Content className="fold-body">
          {notes && <p className="order-note is-due">{notes}</p>}
          {lines.length + removed.length === 0 ? (
            <p className="quiet">Sin productos</p>
          ) : (
            <ul>
              {first.map((dish, index) => (
                <Dish key={`first ${index}`} {...dish} />
              ))}
              {added.map((dish, index) => (
                <Dish key={`added ${index}`} {...dish} mark={<Badge tone="due">nuevo</Badge>} />
              ))}
              {removed.map((dish, index) => (
                <Dish key={`removed ${index}`} {...dish} isRemoved mark={<Badge tone="bad">quitado</Badge>} />
              ))}
            </ul>
          )}
        </Collapsible.Content>
      </li>
    </Collapsible.Root>
  )
}
