/*
 * Prints one purchase as a ticket: company, purchase details, item table, totals and note,
 * followed by the cut. The callback given to printDocument writes these parts in the order of the
 * paper, all on the one printer it receives. Figures are turned into numbers on the way, both for
 * the table and for the totals.
 */
import type { ThermalPrinterConfig } from "../../../common/printing/printers.ts"
import { describePackaging } from "../../../common/purchasing/lines.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { renderCompanyHeader, type TicketCompanyInfo } from "../company-header.ts"
import { formatQuantity, renderItemTable, renderTicketNote } from "../item-table.ts"
import { printDocument } from "../print-document.ts"
import type { PrinterClient } from "../printer-client.ts"
import { fmtCurrency, fmtMoment, padTwoColumns } from "../ticket-text.ts"

export const printPurchaseTicket = (
  config: ThermalPrinterConfig,
  purchase: PurchaseView,
  company: TicketCompanyInfo,
) =>
  printDocument(config, "Error al imprimir la compra", (printer) => {
    renderCompanyHeader(printer, company)
    renderPurchaseInfo(printer, purchase)
    renderItemTable(printer, purchase.lines.map(toItem))
    renderTotals(printer, purchase)
    renderTicketNote(printer, purchase.notes)
    printer.newLine()
    printer.cut()
  })

function renderPurchaseInfo(printer: PrinterClient, purchase: PurchaseView) {
  printer.printlnBold(padTwoColumns("COMPRA", purchase.purchase_number))
  printer.println(`Fecha: ${fmtMoment(purchase.created_at)}`)
  printer.println(`Proveedor: ${purchase.supplier_name}`)
  // Who registered it and the supplier's invoice are optional, and an empty one leaves no label
  // behind.
  if (purchase.created_by) printer.println(`Registrado por: ${purchase.created_by}`)
  if (purchase.invoice_number) printer.println(`Factura: ${purchase.invoice_number}`)
  printer.drawLine()
}

// The cloud service may send its figures as texts.
const money = (amount: number) => fmtCurrency(Number(amount))

/**
 * Quantity and price are those of the package, to match the unit printed between them. The total
 * includes the tax: 2.5 packages at 4,000 with 19% show $ 11.900 and the remark "IVA 19% - $
 * 1.900". A rate of 0 gives no remark.
 */
const toItem = (line: PurchaseView["lines"][number]) => ({
  name: line.name,
  quantity: Number(line.packaging_qty),
  unit: describePackaging(line),
  price: Number(line.packaging_price),
  total: Number(line.total),
  remark:
    line.iva_rate > 0
      ? `IVA ${formatQuantity(Number(line.iva_rate))}% - ${money(line.iva_amount)}`
      : undefined,
})

function renderTotals(printer: PrinterClient, { subtotal, iva_total, total }: PurchaseView) {
  printer.println(padTwoColumns("Subtotal:", money(subtotal)))
  printer.println(padTwoColumns("IVA:", money(iva_total)))
  // At double width the paper folds this line in two: the label above, the amount below it at the right.
  printer.setTextQuadArea()
  printer.printlnBold(padTwoColumns("TOTAL:", money(total)))
  // The size stays set on the printer until it is changed, so without this the note would come out
  // large too.
  printer.setTextNormal()
}
