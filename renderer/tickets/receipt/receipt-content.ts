/*
 * Turns a ticket and its company's details into ready-formatted strings, so that whoever draws the
 * receipt decides only the layout. Optional values go through entry, which gives a list of one
 * item or none, and spreading those lists drops the missing ones without gaps.
 */
import {
  Armchair,
  Calendar,
  IdCard,
  type LucideIcon,
  Mail,
  MapPin,
  Phone,
  Star,
  UserRound,
} from "lucide-react"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { getDisplayNumber, getTicketTypeLabel } from "../../../common/printing/receipt-heading.ts"
import { unitPrice } from "../../../common/printing/unit-price.ts"
import type { ReceiptCompanyInfo } from "../../shell/documents/company-info.ts"
import type { DisplayedTicket } from "../displayed-ticket.ts"
import { formatDateTime } from "../ticket-dates.ts"
import { formatTableLabel } from "../ticket-labels.ts"

export interface ReceiptSource {
  ticket: DisplayedTicket
  /**
   * With null, the receipt shows a fallback name and no company lines.
   */
  companyInfo: ReceiptCompanyInfo | null
}

/**
 * The order must match that of the cells built for each line in receiptContent, because headings
 * and cells are paired by index.
 */
export const COLUMN_HEADS = ["Producto", "Cant", "V.Unit", "V.Total"] as const

/** Nothing where there is no value; 0 is one. */
const entry = (label: string, value: string | number | null | undefined, icon?: LucideIcon) =>
  value || value === 0 ? [{ label, value: String(value), icon }] : []

/** Every text of a receipt, for the screen and for the PDF document alike. */
export function receiptContent({ ticket, companyInfo }: ReceiptSource) {
  // A missing address or phone prints "-", while a blank document number drops its whole entry.
  // With points enabled, a customer with 0 points still gets "Puntos acumulados: 0"; with points
  // disabled the value is null and the entry goes. Quantities are formatted with 4 as the decimals
  // argument.
  return {
    companyName: companyInfo?.name?.toUpperCase() || "Sin nombre de empresa",
    companyLines: [
      ...entry("", companyInfo?.address, MapPin),
      ...entry("", companyInfo?.phone_number, Phone),
      ...entry("", companyInfo?.email, Mail),
      ...entry("NIT: ", companyInfo?.document_number),
    ],
    title: getTicketTypeLabel(ticket),
    number: getDisplayNumber(ticket),
    facts: [
      ...entry("Fecha: ", formatDateTime(ticket.createdAt), Calendar),
      ...entry("Cliente: ", ticket.customerName || "-", UserRound),
      ...entry("Documento: ", ticket.customerDocNumber?.trim(), IdCard),
      ...entry("Dirección: ", ticket.customerAddress?.trim() || "-", MapPin),
      ...entry("Teléfono: ", ticket.customerPhone?.trim() || "-", Phone),
      ...entry("Puntos acumulados: ", ticket.pointsEnabled ? ticket.customerPoints : null, Star),
      ...entry("Vendedor: ", ticket.createdBy, UserRound),
      ...entry("Mesa: ", formatTableLabel(ticket), Armchair),
    ],
    lines: ticket.lines.map((line, position) => ({
      position,
      cells: [
        line.name,
        formatNumber(line.quantity, 4),
        formatCurrency(unitPrice(line)),
        formatCurrency(line.total),
      ],
      note: line.note,
    })),
    total: formatCurrency(ticket.total),
    /** Lent goods are no purchase. */
    footer:
      ticket.ticketType === "LOAN"
        ? null
        : ["Gracias por su compra", "*** Documento no válido como factura ***"],
  }
}
