/*
 * Draws the buttons for one order and picks them from two facts: its live ticket, if it has one,
 * and whether it is pending. A pending order without a ticket can be taken to the till, a pending
 * one can be marked as taken or dismissed, and any other can be returned to pending unless a live
 * ticket holds it. The work itself belongs to the parent's callbacks; kept here are only the
 * copied mark and the running state of the till opening.
 */
import { Ban, Check, CheckCheck, Copy, type LucideIcon, Receipt, ShoppingCart, Undo2 } from "lucide-react"
import type { Ref } from "react"
import type { AgentOrder, AgentOrderStatus } from "../../../common/sales/agent-orders.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Tooltip } from "../../shell/kit/layers/tooltip.tsx"
import { useCopied } from "../../shell/kit/use-copied.ts"
import { liveTicketOf, orderAsText } from "./order-labels.ts"

/** What can be done with the order as it stands now. */
export function AgentOrderToolbar({
  order,
  busy,
  dismissRef,
  onTakeToTill,
  onOpenTicket,
  onChangeStatus,
  onDismiss,
}: {
  order: AgentOrder
  /**
   * A status change is under way. It blocks the till button too, so an order isn't taken to the
   * till in the middle of a change.
   */
  busy: boolean
  /**
   * Points at the dismiss button, so the parent can reach it, and is empty while the order isn't
   * pending, as the button isn't drawn then.
   */
  dismissRef: Ref<HTMLButtonElement>
  onTakeToTill: () => Promise<void>
  onOpenTicket: (id: number) => void
  onChangeStatus: (status: AgentOrderStatus) => void
  onDismiss: () => void
}) {
  const { hasCopied, copy } = useCopied()
  const [isOpeningTill, run] = useRunning()
  // Comes from the label helper rather than from order.ticket, and decides three things: the
  // ticket button, the absence of the till button and the disabled return.
  const ticket = liveTicketOf(order)
  const isPending = order.status === "pending"
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would be for fields
    <div role="group" className="order-tools" aria-label="Acciones del pedido">
      {ticket && (
        <Button variant="ghost" onClick={() => onOpenTicket(ticket.id)}>
          <Receipt aria-hidden />
          {ticket.number}
        </Button>
      )}
      {!ticket && isPending && (
        // A double click, or a second press while the first till opens, would open two with the same order.
        <Button
          disabled={busy}
          busy={isOpeningTill}
          onClick={({ detail }) => detail < 2 && run(onTakeToTill)}
        >
          <ShoppingCart aria-hidden />
          Llevar al POS
        </Button>
      )}
      <IconTool
        icon={hasCopied ? Check : Copy}
        label={hasCopied ? "Copiado" : "Copiar pedido"}
        onClick={() => void copy(orderAsText(order))}
      />
      {isPending ? (
        <>
          <IconTool
            icon={CheckCheck}
            label="Marcar como tomado"
            tone="text-success"
            busy={busy}
            onClick={() => onChangeStatus("taken")}
          />
          <IconTool
            ref={dismissRef}
            icon={Ban}
            label="Descartar"
            tone="text-destructive"
            disabled={busy}
            onClick={onDismiss}
          />
        </>
      ) : (
        <IconTool
          icon={Undo2}
          label={ticket ? `Está en ${ticket.number}: anúlalo para devolverlo` : "Devolver a por tomar"}
          busy={busy}
          disabled={Boolean(ticket)}
          onClick={() => onChangeStatus("pending")}
        />
      )}
    </div>
  )
}

/**
 * An icon button whose label serves as both tooltip and accessible name. A click's detail counts
 * the clicks in a row: a key press gives 0 and a single click 1, so both pass, while the second
 * click of a double gives 2 and is dropped. The handler is taken out of the props before the rest
 * are spread, so the spread can't replace the guarded one; busy, disabled and ref pass straight
 * through.
 */
const IconTool = ({
  icon: Icon,
  label,
  tone,
  onClick,
  ...button
}: {
  icon: LucideIcon
  label: string
  tone?: "text-success" | "text-destructive"
  busy?: boolean
  disabled?: boolean
  ref?: Ref<HTMLButtonElement>
  onClick: () => void
}) => (
  <Tooltip label={label} align="end">
    <Button
      variant="ghost"
      size="icon"
      aria-label={label}
      className={tone}
      // A quick service has put the next order under the second click of a double click.
      onClick={({ detail }) => detail < 2 && onClick()}
      {...button}
    >
      <Icon aria-hidden />
    </Button>
  </Tooltip>
)
