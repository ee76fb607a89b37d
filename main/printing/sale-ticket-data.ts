/*
 * Gathers the ticket, the company and the print settings, and flattens them into the one record a
 * receipt is printed from. Each ticket read names both a server path and a local function for the
 * same data. A consolidated receipt needs a second read, which can start only after the first has
 * shown that the ticket has adjustments. The result carries finished values, so the printing code
 * has no prices or settings to work out.
 */
import { unitPrice } from "../../common/printing/unit-price.ts"
import { hasAdjustments, withAdjustments } from "../../common/sales/consolidated-invoice.ts"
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
import { required } from "./on-this-printer.ts"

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
    /**
     * Absent when the caller didn't ask for notes, null when it did and the ticket has none.
     */
    notes?: string | null
  }

/**
 * Shared with the print channel, which gives the same answer for an id it can't read.
 */
export const TICKET_NOT_FOUND = "Ticket no encontrado"

/**
 * Compares with undefined, so a missing note id means the notes as a whole.
 */
const readConsolidated = (id: number, noteId?: number) =>
  noteId === undefined
    ? lanGet(`/sales/${id}/consolidated`, () => getConsolidatedInvoice(id))
    : lanGet(`/sales/${id}/consolidated-upto/${noteId}`, () => getConsolidatedInvoiceUpTo(id, noteId))

/**
 * Gathers what a receipt prints. A consolidated one applies all the ticket's notes, or those up to the given one. If a
 * note can't be read, nothing prints: people would take the old total for the true one.
 */
export async function buildSaleTicketData(
  ticketId: number,
  consolidated: boolean,
  includeNotes = false,
  upToNoteId?: number,
): Promise<SaleTicketData> {
  // These three don't depend on one another, so they are read at the same time.
  const [read, company, settings] = await Promise.all([
    lanGet(`/sales/${ticketId}`, () => getTicketById(ticketId)),
    askForCompany(),
    readTicketPrintSettings(),
  ])
  const sold = required(read, TICKET_NOT_FOUND)
  // A ticket without adjustments skips the second read and prints as sold, even if a consolidated
  // one was asked for.
  const isAdjusted = consolidated && hasAdjustments(sold)
  const ticket = isAdjusted
    ? withAdjustments(sold, required(await readConsolidated(ticketId, upToNoteId), TICKET_NOT_FOUND))
    : sold
  // Totals go through `Number`, so that later code can format them as figures. Points are null
  // unless the ticket has them enabled, while a balance of 0 stays 0. The price is the one that
  // fits the line: three units for 67.000 give 22.333,33. The company is checked here, after the
  // ticket, so a missing ticket is named first.
  return {
    ticketType: ticket.ticketType,
    ticketNumber: ticket.ticketNumber,
    saleNumber: ticket.saleNumber,
    documentType: "ORIGINAL",
    total: Number(ticket.total),
    customerName: ticket.customerName,
    customerAddress: ticket.customerAddress ?? null,
    customerPhone: ticket.customerPhone ?? null,
    customerDocNumber: ticket.customerDocNumber ?? null,
    customerPoints: ticket.pointsEnabled ? (ticket.customerPoints ?? null) : null,
    createdBy: ticket.createdBy,
    createdAt: ticket.createdAt,
    lines: ticket.lines.map((line) => ({
      name: line.name,
      quantity: line.quantity,
      price: unitPrice(line),
      total: Number(line.total),
      // Several lines may have become one.
      ...(includeNotes && !isAdjusted && { note: line.note ?? null }),
    })),
    company: requireCompany(company),
    ...(includeNotes && { notes: ticket.notes ?? null }),
    ...toHandwrittenSpaceFlags(settings, resolvePrintTicketType(ticket)),
  }
}
