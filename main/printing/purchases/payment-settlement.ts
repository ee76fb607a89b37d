/*
 * Prints a slip with a supplier's invoices, the amount to pay and the accounts to pay it to.
 * printDocument makes the connection, sends the result and turns a failure into a reply, while the
 * functions here only lay out, in the order of the paper. They share one printer, whose alignment
 * and text size carry over, so a function that changes these sets them back before it ends.
 */
import type { ThermalPrinterConfig } from "../../../common/printing/printers.ts"
import type { PaymentSettlementRequest } from "../../../common/purchasing/settlement.ts"
import { renderCompanyHeader, type TicketCompanyInfo } from "../company-header.ts"
import { printDocument } from "../print-document.ts"
import type { PrinterClient } from "../printer-client.ts"
import { fmtCurrency, fmtMoment, padTwoColumns } from "../ticket-text.ts"

interface PaymentSettlementTicketData extends PaymentSettlementRequest {
  company: TicketCompanyInfo
  createdAt: string
}

export const printPaymentSettlement = (config: ThermalPrinterConfig, data: PaymentSettlementTicketData) =>
  printDocument(config, "Error al imprimir la liquidación", (printer) => {
    renderHeader(printer, data.company)
    renderSupplier(printer, data)
    renderPurchases(printer, data)
    renderAmount(printer, data.amount)
    renderAccounts(printer, data.accounts)
    printIfAny(printer, "Detalle: ", data.detail)
    renderDisclaimer(printer)
    printer.newLine()
    printer.cut()
  })

/**
 * Null and blank texts print nothing, so a label never stands alone.
 */
function printIfAny(printer: PrinterClient, label: string, text: string | null) {
  if (text?.trim()) printer.println(label + text.trim())
}

function renderHeader(printer: PrinterClient, company: TicketCompanyInfo) {
  // The shared header skips an empty email, so null takes that line off this paper. It ends with a
  // rule, which leaves the title between two.
  renderCompanyHeader(printer, { ...company, email: null })
  printer.alignCenter()
  printer.printlnBold("LIQUIDACION DE PAGO")
  printer.alignLeft()
  printer.drawLine("=")
}

function renderSupplier(printer: PrinterClient, data: PaymentSettlementTicketData) {
  printer.println(`Fecha: ${fmtMoment(data.createdAt)}`)
  printer.printlnBold(`Proveedor: ${data.supplierName}`)
  printIfAny(printer, "NIT/CC: ", data.supplierDoc)
  printIfAny(printer, "Elaborado por: ", data.createdBy)
  printer.drawLine()
}

function renderPurchases(printer: PrinterClient, { invoices, balanceTotal }: PaymentSettlementRequest) {
  printer.printlnBold(padTwoColumns("FACTURAS", "SALDO"))
  printer.drawLine()
  for (const { purchaseNumber, balance } of invoices) {
    printer.println(padTwoColumns(purchaseNumber, fmtCurrency(balance)))
  }
  printer.drawLine()
  // The total comes with the request and isn't added up here, so it has to match the balances
  // already.
  printer.printlnBold(padTwoColumns("Saldo total:", fmtCurrency(balanceTotal)))
  printer.drawLine("=")
}

function renderAmount(printer: PrinterClient, amount: number) {
  printer.alignCenter()
  printer.printlnBold("VALOR A PAGAR")
  printer.setTextQuadArea()
  printer.printlnBold(fmtCurrency(amount))
  // Without this, the accounts below would come out in the large size too.
  printer.setTextNormal()
  printer.alignLeft()
  printer.drawLine("=")
}

function renderAccounts(printer: PrinterClient, accounts: PaymentSettlementRequest["accounts"]) {
  // With no accounts the loop below does nothing, and this sentence stands alone above the closing
  // rule.
  if (accounts.length === 0) printer.println("Sin cuentas de pago registradas.")
  else printer.printlnBold("DONDE PAGAR")
  for (const [place, account] of accounts.entries()) {
    // Before each account but the first, so no blank line is left above the rule.
    if (place > 0) printer.newLine()
    // A blank part is dropped together with its dash: without an account type, the entity's name
    // stands alone.
    printer.printlnBold([account.entityName, account.accountType].filter((text) => text?.trim()).join(" - "))
    printer.println(`No. ${account.accountNumber}`)
    printer.println(`${account.documentType} ${account.documentNumber}`)
    printIfAny(printer, "Convenio: ", account.agreementNumber)
  }
  printer.drawLine()
}

function renderDisclaimer(printer: PrinterClient) {
  printer.newLine()
  printer.alignCenter()
  printer.println("Documento informativo. No registra el pago.")
  printer.alignLeft()
}
