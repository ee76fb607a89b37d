import { getDisplayNumber, type HeadedTicket } from "../../../common/printing/receipt-heading.ts"
import { renderPdf } from "../../shell/pdf/render-pdf.ts"
import type { ReceiptSource } from "../receipt/receipt-content.ts"
import { TicketPdfDocument } from "./ticket-pdf-document.ts"

// The libraries are loaded by the first file that needs them: most tickets are only looked at.

/** "ticket-VEN-KVR-1196.pdf" */
export const buildFileName = (ticket: HeadedTicket, extension: "png" | "pdf") =>
  `ticket-${getDisplayNumber(ticket).replace(/[^\p{L}\p{N}-]+/gu, "_")}.${extension}`

export async function receiptImage(receipt: HTMLElement | null): Promise<Blob | null> {
  if (!receipt) return null
  const { toBlob } = await import("html-to-image")
  // The receipt is set in the system's own faces: there is no font to fetch.
  return toBlob(receipt, { pixelRatio: 2, backgroundColor: "#ffffff", skipFonts: true })
}

export const receiptPdf = (source: ReceiptSource) => renderPdf(TicketPdfDocument(source))
