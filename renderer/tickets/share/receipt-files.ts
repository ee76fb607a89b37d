/*
 * Names a shared ticket's file and builds its PDF from the receipt source. In the name, a run of
 * characters other than letters, digits and hyphens becomes one underscore.
 */
import { getDisplayNumber, type HeadedTicket } from "../../../common/printing/receipt-heading.ts"
import { renderPdf } from "../../shell/pdf/render-pdf.ts"
import type { ReceiptSource } from "../receipt/receipt-content.ts"
import { TicketPdfDocument } from "./ticket-pdf-document.ts"

/** "ticket-VEN-KVR-1196.pdf" */
export const buildFileName = (ticket: HeadedTicket, extension: "png" | "pdf") =>
  `ticket-${getDisplayNumber(ticket).replace(/[^\p{L}\p{N}-]+/gu, "_")}.${extension}`

export const receiptPdf = (source: ReceiptSource) => renderPdf(TicketPdfDocument(source))
