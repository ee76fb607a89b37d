import { formatNumber } from "../../common/formats/numbers.ts"
import type { PrinterClient } from "./printer-client.ts"
import { fmtCurrency, printable, TICKET_WIDTH, TICKET_WIDTH_SMALL } from "./ticket-text.ts"

/** Product, quantity, unit price and total: the head in the normal font, the items in the small one. */
const HEADER_COLUMNS = [20, 5, 10, 10]
const ITEM_COLUMNS = [30, 7, 12, 12]

export const formatQuantity = (quantity: number) => formatNumber(quantity, 4)

interface Item {
  name: string
  quantity: number
  /** Of what, where that isn't plain from the name. */
  unit?: string | undefined
  price: number
  total: number
  /** An indented line under the row. */
  remark: string | undefined
}

/** Nothing is cut: a wide figure takes room from the product, and a name that doesn't fit gets a line of its own. */
function tableRow([productWidth = 0, ...widths]: number[], product: string, figures: string[]) {
  const right = figures.map((figure, column) => figure.padStart(widths[column]!)).join(" ")
  const overflow = right.length - widths.reduce((total, width) => total + width + 1, -1)
  const room = Math.max(0, productWidth - overflow)
  const fits = product.length <= room && !product.includes("\n")
  return fits ? `${product.padEnd(room)} ${right}` : `${product}\n${" ".repeat(room)} ${right}`
}

/** The goods of a sale or a purchase. */
export function renderItemTable(printer: PrinterClient, items: Item[]) {
  printer.printlnBold(tableRow(HEADER_COLUMNS, "Producto", ["Cant", "V.Unit", "V.Total"]))
  printer.drawLine("=")
  printer.setTypeFontB()
  printer.setColumnWidth(TICKET_WIDTH_SMALL)
  for (const { name, quantity, unit = "", price, total, remark } of items) {
    const amount = `${formatQuantity(quantity)} ${printable(unit)}`.trim()
    const figures = [amount, fmtCurrency(price), fmtCurrency(total)]
    printer.println(tableRow(ITEM_COLUMNS, printable(name).trim(), figures))
    if (remark) printer.println(`  ${remark}`)
  }
  printer.drawLine()
  printer.setTypeFontA()
  printer.setColumnWidth(TICKET_WIDTH)
}

export function renderTicketNote(printer: PrinterClient, note: string | null | undefined) {
  if (!note?.trim()) return
  printer.newLine()
  printer.println(`Nota: ${note.trim()}`)
}
