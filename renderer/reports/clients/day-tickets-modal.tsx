/*
 * Lists the tickets of one customer on one day, and tells the caller which one was clicked. The
 * customer and the date go to `useDayTickets`, and `Loaded` shows its result as a wait, a failure
 * or the rows. The rows keep the order of the reply. A click passes on the ticket's id and does
 * not close the dialog, so what follows is up to the caller.
 */
import { ChevronRight, Receipt, UserRound } from "lucide-react"
import type { DayText } from "../../../common/business-day.ts"
import { formatDayText, formatInBogota } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { RfmDayTicket } from "../../../common/reports/customer-rfm.ts"
import { Waiting } from "../../shell/forms/fresh-read.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from "../../shell/kit/layers/dialog.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useDayTickets } from "./rfm-queries.ts"

/** What a customer took on one day. */
export function DayTicketsModal({
  customerId,
  customerName,
  date,
  open,
  onClose,
  onTicketSelect,
}: {
  customerId: number
  customerName: string
  /**
   * Used twice, for the read and for the text under the title, so the heading and the tickets
   * speak of the same day.
   */
  date: DayText
  open: boolean
  onClose: () => void
  onTicketSelect: (ticketId: number) => void
}) {
  // A hook has to run on every render, also while the dialog is closed, so `open` is passed to it
  // instead of standing in a condition around the call.
  const day = useDayTickets(customerId, date, open)
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle icon={Receipt}>Tickets del día</DialogTitle>
          <DialogDescription className="flex items-center gap-1.5">
            <UserRound aria-hidden className="size-4" />
            {customerName} · {formatDayText(date, "DD [de] MMMM, YYYY")}
          </DialogDescription>
        </DialogHeader>
        <div className="day-tickets">
          <Loaded
            query={day}
            text="No se pudieron cargar los tickets."
            waiting={<Waiting>Cargando tickets…</Waiting>}
          >
            {({ tickets }) =>
              tickets.length === 0 ? (
                <ReportEmptyState icon={Receipt} title="Sin tickets registrados." />
              ) : (
                tickets.map((ticket, place) => (
                  <DayTicket key={ticket.id} ticket={ticket} place={place} onSelect={onTicketSelect} />
                ))
              )
            }
          </Loaded>
        </div>
      </DialogContent>
    </Dialog>
  )
}

/**
 * The title is the sale number, or the ticket number when the first is missing or empty. The time
 * is that of Bogotá, whatever the zone of the computer. `--place` stops at 6: the row at index 3
 * gets 3, the one at index 9 gets 6, so in a long list the rows from the seventh on share one
 * value.
 */
function DayTicket({
  ticket: { id, createdAt, saleNumber, ticketNumber, profit, hasNotes, total },
  place,
  onSelect,
}: {
  ticket: RfmDayTicket
  place: number
  /**
   * Gets the `id` of the ticket, not the number shown in the row.
   */
  onSelect: (ticketId: number) => void
}) {
  // Decides whether the profit is written. The second line needs either this permission or notes:
  // without the permission it holds just the notes badge, and with neither it is left out, so no
  // empty line remains.
  const { canViewProfit } = usePermissions()
  return (
    <button type="button" style={{ "--place": Math.min(place, 6) }} onClick={() => onSelect(id)}>
      <span className="tile w-12 text-xs">{formatInBogota(createdAt, "HH:mm")}</span>
      <span className="min-w-0 flex-1">
        <Cut as="b" className="block font-semibold" text={saleNumber || ticketNumber} />
        {(canViewProfit || hasNotes) && (
          <small>
            {canViewProfit && `Ganancia ${formatCurrency(profit)}`}
            {hasNotes && (
              <Badge tone="due" className="uppercase">
                c/ notas
              </Badge>
            )}
          </small>
        )}
      </span>
      <b className="money font-semibold">{formatCurrency(total)}</b>
      <ChevronRight aria-hidden />
    </button>
  )
}
