/*
 * Prints the figures of a period in five blocks: sales, expenses, credit owed by customers,
 * purchases and account balances. Every block receives the same data and the same paper, picks the
 * part it needs and writes below the one before. Totals come ready in the data; only the margins
 * are worked out here.
 */
import { percentOf } from "../../../common/amounts.ts"
import { formatMargin } from "../../../common/formats/numbers.ts"
import type { ThermalPrinterConfig } from "../../../common/printing/printers.ts"
import type { ExtendedSummary, NamedBalance } from "../../../common/reports/extended-summary.ts"
import type { ExtendedSummaryTicketData } from "./print-records.ts"
import { fmtDateDMY, printReport, type ReportPaper } from "./report-paper.ts"

export const printExtendedSummary = (config: ThermalPrinterConfig, data: ExtendedSummaryTicketData) =>
  printReport(config, "Error al imprimir el resumen extendido", (paper) => {
    const period = `Del ${fmtDateDMY(data.from)} al ${fmtDateDMY(data.to)}`
    paper.header(data.company, { title: "RESUMEN EXTENDIDO", period })
    // The array sets the order on paper. The numbers 1 to 5 are written into the titles, so moving
    // or removing a block means changing those too.
    for (const render of [renderSales, renderExpenses, renderCarteraBlock, renderPurchases, renderBalances]) {
      render(paper, data)
    }
  })

function renderSales(paper: ReportPaper, { ventas }: ExtendedSummary) {
  paper.blockTitle("1 - VENTAS")
  paper.row("Efectivo:", ventas.efectivo)
  paper.row("Pagos electronicos:", ventas.electronico)
  // The margin joins the label only when there are credit sales: 200,000 with a profit of 50,000
  // shows 25 percent. The row itself prints in both cases.
  paper.row(
    ventas.credito > 0
      ? `Creditos (${formatMargin(percentOf(ventas.creditoGanancia, ventas.credito))}):`
      : "Creditos:",
    ventas.credito,
  )
  paper.totalRow("TOTAL VENTAS:", ventas.total)
  paper.blank()
  paper.row("Ganancia:", ventas.ganancia)
  // The margin is already a text, so row prints it without a currency sign.
  paper.row("Margen:", formatMargin(percentOf(ventas.ganancia, ventas.total)))
}

function renderExpenses(paper: ReportPaper, { gastos, gananciaReal }: ExtendedSummary) {
  paper.blockTitle("2 - GASTOS")
  paper.row("Total gastos:", gastos.total)
  // Comes computed in the data. The caption under it tells the reader the sum behind it, which is
  // not done here.
  paper.largeTotalRow("GANANCIA REAL:", gananciaReal)
  paper.centred("Ganancia ventas - Gastos")
}

function renderCarteraBlock(paper: ReportPaper, { cartera }: ExtendedSummary) {
  paper.blockTitle("3 - CARTERA")
  paper.boldRow("Saldo por cobrar:", cartera.balance)
  // Turned into a text because row formats numbers as money: 12 credits would print as "$ 12".
  paper.row("Creditos pendientes:", String(cartera.count))
}

function renderPurchases(paper: ReportPaper, { compras }: ExtendedSummary) {
  // Sets a subheading apart from the rows above it with an empty line.
  const section = (label: string) => {
    paper.blank()
    paper.sectionLabel(label)
  }
  paper.blockTitle("4 - COMPRAS")
  paper.boldRow("Total compras:", compras.total)
  paper.row("Saldos por pagar:", compras.saldosPorPagar)
  section("Pagos a proveedores")
  paper.row("Electronicos:", compras.pagosElectronicos)
  paper.row("Efectivo:", compras.pagosEfectivo)
  section("Estado de compras")
  // The count goes in the label and the money in the column, as in "Recibidas (4):" followed by
  // their total.
  paper.row(`Recibidas (${compras.recibidas.count}):`, compras.recibidas.total)
  paper.row(`No recibidas (${compras.noRecibidas.count}):`, compras.noRecibidas.total)
  section("Transportistas")
  paper.row("Abonos:", compras.abonosTransportistas)
  paper.row("Abonos pendientes:", compras.abonosTransportistasPendientes)
}

function renderBalances(
  paper: ReportPaper,
  { cajas: { registros, bancos, wallets, totales } }: ExtendedSummary,
) {
  // Prints one group of accounts with its subtotal. A group without accounts leaves neither
  // heading nor subtotal.
  const list = (label: string, accounts: NamedBalance[], subtotal: string, total: number) => {
    if (accounts.length === 0) return
    // Compares the arrays themselves, not their contents. The registers come right after the
    // title's rule and need no gap; the other groups get an empty line before them. The check
    // works because the very same array is passed in below.
    if (accounts !== registros) paper.blank()
    paper.sectionLabel(label)
    for (const { nombre, balance } of accounts) paper.row(nombre, balance)
    paper.totalRow(subtotal, total)
  }
  paper.blockTitle("5 - SALDOS DE CAJAS")
  list("Cajas registradoras", registros, "Subtotal cajas:", totales.cajas)
  list("Bancos", bancos, "Subtotal bancos:", totales.bancos)
  list("Billeteras", wallets, "Subtotal billeteras:", totales.wallets)
  // Prints even if all three groups are empty, and takes the total from the data instead of adding
  // up the rows.
  paper.largeTotalRow("TOTAL SALDOS:", totales.total)
}
