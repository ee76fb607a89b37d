import type { TicketLineView, TicketView } from "../../common/sales/ticket-view.ts"
import { getConsolidatedInvoice, getConsolidatedInvoiceUpTo } from "../sales/tickets/consolidated-invoice.ts"
import { getTicketById } from "../sales/tickets/ticket-view.ts"
import { lanGet } from "../service-access/lan/lan-client.ts"
import { askForCompany, requireCompany, type TicketCompanyInfo } from "./company-header.ts"
import {
  type HandwrittenSpaces,
  readTicketPrintSettings,
  resolvePrintTicketType,
  toHandwrittenSpaceFlags,
} from "./handwritten-spaces.ts"

export type SaleTicketLine = Pick<TicketLineView, "name" | "quantity" | "price" | "total" | "note">

export type SaleTicketData = HandwrittenSpaces &
  Pick<
    TicketView,
    | "ticketType"
    | "ticketNumber"
    | "saleNumber"
    | "total"
    | "customerName"
    | "customerAddress"
    | "customerPhone"
    | "customerDocNumber"
    | "customerPoints"
    | "createdBy"
    | "createdAt"
  > & {
    documentType: "ORIGINAL"
    lines: SaleTicketLine[]
    company: TicketCompanyInfo
    notes?: string | null
  }

const readConsolidated = (id: number, noteId?: number) =>
  noteId === undefined
    ? lanGet(`/sales/${id}/consolidated`, () => getConsolidatedInvoice(id))
    : lanGet(`/sales/${id}/consolidated-upto/${noteId}`, () => getConsolidatedInvoiceUpTo(id, noteId))

/**
 * Gathers what a receipt prints; null when the ticket can't be read. A consolidated receipt applies all the ticket's
 * notes, or those up to the given one.
 */
export async function buildSaleTicketData(
  ticketId: number,
  consolidated: boolean,
  includeNotes = false,
  upToNoteId?: number,
): Promise<SaleTicketData | null> {
  const [{ payload: ticket }, company, settings] = await Promise.all([
    lanGet(`/sales/${ticketId}`, () => getTicketById(ticketId)),
    askForCompany(),
    readTicketPrintSettings(),
  ])
  if (!ticket) return null

  const adjusted =
    consolidated && ticket.documents?.length > 1
      ? (await readConsolidated(ticketId, upToNoteId)).payload
      : null
  const { total, lines } = adjusted ?? ticket
  return {
    ticketType: ticket.ticketType,
    ticketNumber: ticket.ticketNumber,
    saleNumber: ticket.saleNumber,
    documentType: "ORIGINAL",
    total: Number(total),
    customerName: ticket.customerName,
    customerAddress: ticket.customerAddress ?? null,
    customerPhone: ticket.customerPhone ?? null,
    customerDocNumber: ticket.customerDocNumber ?? null,
    customerPoints: ticket.pointsEnabled ? (ticket.customerPoints ?? null) : null,
    createdBy: ticket.createdBy,
    createdAt: ticket.createdAt,
    lines: lines.map((line) => ({
      name: line.name,
      quantity: line.quantity,
      price: Number(line.price),
      total: Number(line.total),
      ...(includeNotes && !adjusted && { note: line.note ?? null }),
    })),
    company: requireCompany(company),
    ...(includeNotes && { notes: ticket.notes ?? null }),
    ...toHandwrittenSpaceFlags(settings, resolvePrintTicketType(ticket)),
  }
}
