/*
 * Reads an order and the company from the service and prints the slip with the order's turn.
 * buildTurnTicketData tells apart three outcomes: data to print, null when there is nothing to
 * print, and an error when the answer can't be used. printTurnTicket takes that data as it is and
 * asks for nothing more.
 */
import type { PrintResult, ThermalPrinterConfig } from "../../common/printing/printers.ts"
import type { TicketView } from "../../common/sales/ticket-view.ts"
import { lanFetchClassified } from "../service-access/lan/lan-client.ts"
import { askForCompany, requireCompany, type TicketCompanyInfo } from "./company-header.ts"
import { printDocument } from "./print-document.ts"
import { fmtMoment } from "./ticket-text.ts"

export interface TurnTicketData {
  turnNumber: number
  ticketNumber: string
  createdAt: string
  tableName: string | null
  customerName: string | null
  company: TicketCompanyInfo
}

/** Null for a ticket that doesn't exist or has no turn. */
export async function buildTurnTicketData(ticketId: number): Promise<TurnTicketData | null> {
  // Both are asked at once to save a wait. The company's reply is judged last, in requireCompany,
  // so an order without a turn still ends in null when the company was refused.
  const [reply, company] = await Promise.all([
    lanFetchClassified("GET", `/sales/${ticketId}`),
    askForCompany(),
  ])
  if (reply.status === 404) return null
  if (!reply.accepted) throw new Error(reply.errorDetail || "No se pudo leer el turno del pedido")
  const ticket = reply.envelope.payload as TicketView | null
  // The loose comparison catches null, undefined and a missing payload, but lets turn 0 through.
  if (ticket?.turnNumber == null) return null
  return {
    turnNumber: Number(ticket.turnNumber),
    ticketNumber: ticket.ticketNumber,
    createdAt: ticket.createdAt,
    tableName: ticket.tableName ?? null,
    customerName: ticket.customerName ?? null,
    company: requireCompany(company),
  }
}

/** What the customer keeps until the order is called. */
export const printTurnTicket = (config: ThermalPrinterConfig, data: TurnTicketData): Promise<PrintResult> =>
  printDocument(config, "Error al imprimir el ticket de turno", (printer) => {
    printer.alignCenter()
    printer.printlnBold(data.company.name || "Sin nombre de empresa")
    printer.drawLine("=")
    printer.println("TURNO")
    printer.newLine()
    printer.setTextSize(4, 4)
    printer.printlnBold(String(data.turnNumber))
    // The size holds until it is reset; without this the order's details would print as large as
    // the turn.
    printer.setTextNormal()
    printer.newLine()
    printer.drawLine("=")
    printer.println(`Pedido: ${data.ticketNumber}`)
    const [table, customer] = [data.tableName?.trim(), data.customerName?.trim()]
    if (table) printer.println(`Mesa: ${table}`)
    if (customer) printer.println(`Cliente: ${customer}`)
    printer.println(`Fecha: ${fmtMoment(data.createdAt)}`)
    printer.alignLeft()
    printer.newLine()
    printer.cut()
  })
