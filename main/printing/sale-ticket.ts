import { BUSINESS_TZ } from "../../common/business-day.ts"
import { DEFAULT_LOCALE, formatNumber } from "../../common/formats/numbers.ts"
import type { ThermalPrinterConfig } from "../../common/printing/printers.ts"
import { getDisplayNumber, getTicketTypeLabel } from "../../common/printing/receipt-heading.ts"
import { renderCompanyHeader } from "./company-header.ts"
import { renderHandwrittenSpaces } from "./handwritten-spaces.ts"
import { type PrinterClient, printDocument } from "./printer-client.ts"
import type { SaleTicketData, SaleTicketLine } from "./sale-ticket-data.ts"
import { fmtCurrency, padTwoColumns, printable, TICKET_WIDTH, TICKET_WIDTH_SMALL } from "./ticket-text.ts"

/** Product, quantity, unit price and total: the head in the normal font, the items in the small one. */
const HEADER_COLUMNS = [20, 5, 10, 10]
const ITEM_COLUMNS = [30, 7, 12, 12]

const TICKET_DATE = new Intl.DateTimeFormat(DEFAULT_LOCALE, {
  timeZone: BUSINESS_TZ,
  day: "2-digit",
  month: "2-digit",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
  hourCycle: "h23",
})

const orDash = (text: string | null) => text?.trim() || "-"
const formatQuantity = (quantity: number) => formatNumber(quantity, 4)

export const printSaleTicket = (config: ThermalPrinterConfig, data: SaleTicketData) =>
  printDocument(config, "Error al imprimir el ticket", (printer) => {
    renderCompanyHeader(printer, data.company)
    renderTicketLines(printer, data)
    renderItemTable(printer, data.lines)
    printer.printlnBold(padTwoColumns("TOTAL:", fmtCurrency(data.total)))
    renderHandwrittenSpaces(printer, data)
    renderTicketNote(printer, data.notes)
    if (data.ticketType !== "LOAN") renderFooter(printer)
    printer.newLine()
    printer.cut()
  })

function renderTicketLines(printer: PrinterClient, data: SaleTicketData) {
  printer.printlnBold(padTwoColumns(getTicketTypeLabel(data), getDisplayNumber(data)))
  printer.println(`Fecha: ${TICKET_DATE.format(new Date(data.createdAt)).replace(",", "")}`)
  printer.println(`Cliente: ${data.customerName}`)
  const documentNumber = data.customerDocNumber?.trim()
  if (documentNumber) printer.println(`Documento: ${documentNumber}`)
  printer.println(`Direccion: ${orDash(data.customerAddress)}`)
  printer.println(`Telefono: ${orDash(data.customerPhone)}`)
  if (data.customerPoints !== null) printer.println(`Puntos acumulados: ${data.customerPoints}`)
  if (data.createdBy) printer.println(`Vendedor: ${data.createdBy}`)
  printer.drawLine()
}

/** Nothing is cut: a wide figure takes room from the product, and a name that doesn't fit gets a line of its own. */
function tableRow([productWidth = 0, ...widths]: number[], product: string, figures: string[]) {
  const right = figures.map((figure, column) => figure.padStart(widths[column]!)).join(" ")
  const overflow = right.length - widths.reduce((total, width) => total + width + 1, -1)
  const room = Math.max(0, productWidth - overflow)
  const fits = product.length <= room && !product.includes("\n")
  return fits ? `${product.padEnd(room)} ${right}` : `${product}\n${" ".repeat(room)} ${right}`
}

function renderItemTable(printer: PrinterClient, lines: SaleTicketLine[]) {
  printer.printlnBold(tableRow(HEADER_COLUMNS, "Producto", ["Cant", "V.Unit", "V.Total"]))
  printer.drawLine("=")
  printer.setTypeFontB()
  printer.setColumnWidth(TICKET_WIDTH_SMALL)
  for (const { name, quantity, price, total, note } of lines) {
    const figures = [formatQuantity(quantity), fmtCurrency(price), fmtCurrency(total)]
    printer.println(tableRow(ITEM_COLUMNS, printable(name).trim(), figures))
    if (note?.trim()) printer.println(`  * ${note.trim()}`)
  }
  printer.drawLine()
  printer.setTypeFontA()
  printer.setColumnWidth(TICKET_WIDTH)
}

function renderTicketNote(printer: PrinterClient, note: string | null | undefined) {
  if (!note?.trim()) return
  printer.newLine()
  printer.println(`Nota: ${note.trim()}`)
}

function renderFooter(printer: PrinterClient) {
  printer.newLine()
  printer.alignCenter()
  printer.println("Gracias por su compra")
  printer.alignLeft()
}
