import { Decimal, percentOf, roundMoney, sum } from "../../common/amounts.ts"
import { isAdjustment } from "../../common/printing/receipt-heading.ts"
import { hasAdjustments } from "../../common/sales/consolidated-invoice.ts"
import type { TicketDocument, TicketView } from "../../common/sales/ticket-view.ts"

/** What the receipt, the header and a shared file show: the ticket, or one of its notes in its place. */
export type DisplayedTicket = TicketView & Partial<Pick<TicketDocument, "documentType">>

export type DisplayedFigures = Pick<TicketView, "total" | "profit" | "margin" | "createdBy" | "createdAt">

/** Ticket 1 and note 1 are two documents. */
export const documentKey = ({ documentType, id }: TicketDocument) => `${documentType}:${id}`

function figuresOfNote({ total, lines, createdBy, createdAt }: TicketDocument): DisplayedFigures {
  const cost = sum(lines.map((line) => new Decimal(line.cost ?? 0).times(line.quantity)))
  const profit = new Decimal(total).minus(cost)
  return { total, profit: roundMoney(profit), margin: percentOf(profit, total), createdBy, createdAt }
}

const figuresOf = ({ total, profit, createdBy, createdAt }: TicketView): DisplayedFigures => ({
  total,
  profit,
  margin: percentOf(profit, total),
  createdBy,
  createdAt,
})

/**
 * The chosen document or, with none chosen, the ticket with all its adjustments. Until those are read, in `withNotes`,
 * it gives nothing: people would take the ticket as it was sold for what holds now.
 */
export function displayOf(
  live: TicketView,
  withNotes: TicketView | undefined,
  selectedKey: string | null,
): { ticket: DisplayedTicket; figures: DisplayedFigures } | undefined {
  const selected =
    hasAdjustments(live) && live.documents.find((document) => documentKey(document) === selectedKey)
  if (!selected) return withNotes && { ticket: withNotes, figures: figuresOf(withNotes) }
  const { documentType, documentNumber, total, lines, createdBy, createdAt } = selected
  if (!isAdjustment(selected))
    return {
      ticket: live,
      figures: { ...figuresOf(live), createdBy: createdBy ?? live.createdBy, createdAt },
    }
  return {
    ticket: { ...live, ticketNumber: documentNumber, documentType, total, lines },
    figures: figuresOfNote(selected),
  }
}
