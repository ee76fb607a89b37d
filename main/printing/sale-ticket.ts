/*
 * Lays out a sale receipt and sends it to the thermal printer. `printDocument` receives the
 * settings, the opening words for an error and a callback that writes the paper from top to
 * bottom. The data arrive complete, so nothing is fetched here, and the helpers decide which rows
 * a ticket gets. Alignment is state that the printer keeps, so a helper that changes it must set
 * it back.
 */
import type { ThermalPrinterConfig } from "../../common/printing/printers.ts"
import { getDisplayNumber, getTicketTypeLabel } from "../../common/printing/receipt-heading.ts"
import { renderCompanyHeader } from "./company-header.ts"
import { renderHandwrittenSpaces } from "./handwritten-spaces.ts"
import { renderItemTable, renderTicketNote } from "./item-table.ts"
import { printDocument } from "./print-document.ts"
import type { PrinterClient } from "./printer-client.ts"
import type { SaleTicketData, SaleTicketLine } from "./sale-ticket-data.ts"
import { fmtCurrency, fmtMoment, padTwoColumns } from "./ticket-text.ts"

const orDash = (text: string | null) => text?.trim() || "-"

/**
 * A missing or blank note gives a falsy remark; " En mitades " becomes "* En mitades".
 */
const toItem = (line: SaleTicketLine) => ({ ...line, remark: line.note?.trim() && `* ${line.note.trim()}` })

export const printSaleTicket = (config: ThermalPrinterConfig, data: SaleTicketData) =>
  printDocument(config, "Error al imprimir el ticket", (printer) => {
    renderCompanyHeader(printer, data.company)
    renderTicketLines(printer, data)
    renderItemTable(printer, data.lines.map(toItem))
    printer.printlnBold(padTwoColumns("TOTAL:", fmtCurrency(data.total)))
    renderHandwrittenSpaces(printer, data)
    if (data.ticketType !== "LOAN") renderFooter(printer)
    renderTicketNote(printer, data.notes)
    printer.newLine()
    printer.cut()
  })

function renderTicketLines(printer: PrinterClient, data: SaleTicketData) {
  printer.printlnBold(padTwoColumns(getTicketTypeLabel(data), getDisplayNumber(data)))
  printer.println(`Fecha: ${fmtMoment(data.createdAt)}`)
  printer.println(`Cliente: ${data.customerName}`)
  // Trimmed first, so that a document number made of spaces leaves no empty row.
  const documentNumber = data.customerDocNumber?.trim()
  if (documentNumber) printer.println(`Documento: ${documentNumber}`)
  printer.println(`Direccion: ${orDash(data.customerAddress)}`)
  printer.println(`Telefono: ${orDash(data.customerPhone)}`)
  // Compared with null and not tested for truth, because a customer with 0 points should see them.
  if (data.customerPoints !== null) printer.println(`Puntos acumulados: ${data.customerPoints}`)
  if (data.createdBy) printer.println(`Vendedor: ${data.createdBy}`)
  printer.drawLine()
}

function renderFooter(printer: PrinterClient) {
  printer.newLine()
  printer.alignCenter()
  printer.println("Gracias por su compra")
  // Without this, whatever prints next would be centred too.
  printer.alignLeft()
}
