/*
 * Draws the steps in which an order gets its place: the kind of destination, the salon, the table.
 * Each step hands the pick to its callback and keeps no choice itself. Their buttons sit in
 * `ArrowChoices`, which reads its state from the DOM: `aria-disabled` takes a button out of the
 * reach of the arrows, while `data-full` just makes it a later candidate for the first focus. A
 * new kind of button has to set both attributes in that sense.
 */
import { Armchair, ChevronRight, LayoutGrid, Lock, type LucideIcon, Utensils } from "lucide-react"
import { type KeyboardEvent, type MouseEvent, type ReactNode, useEffect, useRef } from "react"
import { formatCount } from "../../../../common/formats/numbers.ts"
import type { RestaurantTable, Salon } from "../../../../common/sales/restaurant.ts"
import { Alert } from "../../../shell/kit/alert.tsx"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { type Destination, type DestinationOptions, isTableSelectable } from "./destinations.ts"

/**
 * The order here is the order on screen, and so decides which card gets the focus first when both
 * are free.
 */
const CARDS: { destination: Destination; icon: LucideIcon; label: string; description: string }[] = [
  {
    destination: "salon",
    icon: LayoutGrid,
    label: "Mesa de un salón",
    description: "Eliges el salón y luego la mesa",
  },
  {
    destination: "table",
    icon: Armchair,
    label: "Mesa suelta",
    description: "Una mesa que no es de ningún salón",
  },
]

/**
 * `aria-disabled` leaves a button clickable, so the test of `enabled` in the click handler is what
 * keeps a locked card from being chosen.
 */
export function ChooseStep({
  options,
  onChoose,
  isMove,
}: {
  /** The order has been sent already. */
  isMove: boolean
  options: DestinationOptions
  onChoose(destination: Destination): void
}) {
  return (
    <>
      <ArrowChoices className="destinations">
        {CARDS.map(({ destination, icon: Icon, label, description }) => {
          // The two are independent: a card can be enabled and still have a reason. It then shows
          // the badge without a lock, and the first focus prefers a card that has none.
          const { enabled, reason } = options[destination]
          return (
            <div key={destination}>
              <span className="tile info lg">
                <Icon aria-hidden />
              </span>
              <button
                type="button"
                aria-describedby={`send-to-${destination}`}
                aria-disabled={!enabled}
                data-full={reason !== null || undefined}
                onClick={() => enabled && onChoose(destination)}
              >
                {label}
                {enabled ? <ChevronRight aria-hidden /> : <Lock aria-hidden />}
              </button>
              <p id={`send-to-${destination}`}>
                {description}
                {reason && (
                  <Badge>
                    {!enabled && <Lock aria-hidden />}
                    {reason}
                  </Badge>
                )}
              </p>
            </div>
          )
        })}
      </ArrowChoices>
      {!isMove && (
        <p className="quiet text-sm">¿Es a domicilio? Regístralo con F4: a dónde va lo anotas al cobrarlo.</p>
      )}
      {options.salon.reason && options.table.reason && (
        <Alert>
          No hay salones ni mesas libres. Créalos (o libera una mesa cobrando su pedido) en el módulo{" "}
          <strong>Salones y Mesas</strong>.
        </Alert>
      )}
    </>
  )
}

export function SalonStep({ salons, onPick }: { salons: Salon[]; onPick(salon: Salon): void }) {
  // Without salons no `ArrowChoices` is mounted; when the first one arrives it mounts afresh and
  // takes the focus.
  if (salons.length === 0) return <ReportEmptyState icon={Utensils} title="No hay salones." />
  return (
    <ArrowChoices className="salons">
      {salons.map((salon) => (
        <button key={salon.id} type="button" className="picker-row" onClick={() => onPick(salon)}>
          <LayoutGrid aria-hidden />
          <Cut as="strong" className="flex-1" text={salon.name} />
          <small>{formatCount(salon.table_count, "mesa", "mesas")}</small>
          <ChevronRight aria-hidden />
        </button>
      ))}
    </ArrowChoices>
  )
}

export function TableStep({
  tables,
  emptyText,
  canJoin,
  onPick,
}: {
  tables: RestaurantTable[]
  /** An occupied table can be chosen too. */
  canJoin: boolean
  emptyText: string
  /**
   * `isByHand` is true for a pointer, whose click has a `detail` of 1, and false for Enter or
   * Space, which give 0. The call also comes for a table marked `aria-disabled`, as the attribute
   * alone blocks nothing.
   */
  onPick(table: RestaurantTable, isByHand: boolean): void
}) {
  if (tables.length === 0) return <ReportEmptyState icon={Utensils} title={emptyText} />
  return (
    <ArrowChoices className="tables">
      {tables.map((table) => (
        <button
          key={table.id}
          type="button"
          aria-disabled={!isTableSelectable(table) && !canJoin}
          data-full={!isTableSelectable(table) || undefined}
          onClick={({ detail }) => onPick(table, detail > 0)}
        >
          <Armchair aria-hidden />
          <Cut as="strong" text={table.name} />
          <small>{table.seats} sillas</small>
          {!isTableSelectable(table) && <Badge tone="bad">Ocupada</Badge>}
        </button>
      ))}
    </ArrowChoices>
  )
}

/**
 * Unit steps in screen coordinates, where y grows downwards: up is therefore -1.
 */
const DIRECTIONS: Record<string, [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** Buttons among which the arrows move as the eye does. The first that can be pressed has the focus. */
function ArrowChoices({ className, children }: { className: string; children: ReactNode }) {
  const list = useRef<HTMLDivElement>(null)
  // None is truly disabled: one that is taken meanwhile would lose the focus, and the dialog its keys.
  const choices = () => [...list.current!.querySelectorAll<HTMLElement>('button:not([aria-disabled="true"])')]
  /** The first that is free, if there is one. */
  const first = () => choices().find(({ dataset }) => !dataset.full) ?? choices()[0]
  // The buttons must be rendered inside an element with the class `dialog`; elsewhere the first
  // effect would fail on null.
  const dialog = () => list.current!.closest<HTMLElement>(".dialog")!
  // Has to stand before the next effect, which moves the focus on only if it finds it on the
  // dialog or the body. Thus a new step takes the focus even from a button outside the list.
  useEffect(() => dialog().focus(), [])
  // Also when a full house gets its first free table. One that is archived under the waiter's hands hands the focus to
  // no other: the Enter that is on its way would send the order there.
  const hasChosen = useRef(false)
  // Without a dependency list it runs after every render, so it notices when a focused button has
  // gone. Focus that rests on any other element is left alone.
  useEffect(() => {
    if (![dialog(), document.body].includes(document.activeElement as HTMLElement)) return
    // The container does nothing on Enter, but still receives the arrows.
    if (hasChosen.current) list.current!.focus()
    else first()?.focus()
  })

  // The second half of a double click would choose what the next step has put under it.
  const dropSecondClick = (event: MouseEvent) => {
    // `detail` counts the clicks in a row: 0 from the keyboard and 1 for a single click both pass.
    // In the capture phase the event is stopped before the button's own handler.
    if (event.detail < 2) return
    event.preventDefault()
    event.stopPropagation()
  }

  const handleKeyDown = (event: KeyboardEvent) => {
    // Other keys give undefined, and keep their usual effect. A plain falsy test would not do,
    // because 0 is a valid component.
    const [x, y] = DIRECTIONS[event.key] ?? []
    if (x === undefined || y === undefined) return
    event.preventDefault()
    if (event.target === list.current) return first()?.focus()
    const from = (event.target as Element).getBoundingClientRect()
    // The product keeps what lies ahead, and the shortest distance wins. For ArrowRight, a button
    // at dx 120, dy 0 gives 120 and stays; one straight below gives 0 and drops out, as does the
    // focused button itself. Another at dx 120, dy 60 is about 134 away and loses to the first.
    const [nearest] = choices()
      .map((choice) => {
        const { left, top } = choice.getBoundingClientRect()
        return { choice, dx: left - from.left, dy: top - from.top }
      })
      .filter(({ dx, dy }) => dx * x + dy * y > 0)
      .sort((a, b) => Math.hypot(a.dx, a.dy) - Math.hypot(b.dx, b.dy))
    // At the edge nothing lies ahead, and the focus stays where it is.
    nearest?.choice.focus()
  }

  // The `tabIndex` of -1 lets code focus the container without making it a tab stop. React's
  // `onFocus` bubbles, so the focus of any button inside sets `hasChosen` too.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of its buttons
    <div
      ref={list}
      tabIndex={-1}
      className={joinClasses("outline-none", className)}
      onFocus={() => (hasChosen.current = true)}
      onMouseDownCapture={dropSecondClick}
      onClickCapture={dropSecondClick}
      onKeyDown={handleKeyDown}
    >
      {children}
    </div>
  )
}
