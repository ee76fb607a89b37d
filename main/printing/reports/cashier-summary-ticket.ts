/*
 * Prints a day's sales by cashier: a numbered block for each one, then a general total. Blocks and
 * total close with the same split of the sales into profit and surplus, which is why Figures
 * accepts either shape. Most amounts are printed as received; only the sum of the three kinds of
 * sale and the percentages are worked out here.
 */
import { addMoney, percentOf } from "../../../common/amounts.ts"
import { formatMargin } from "../../../common/formats/numbers.ts"
import type { ThermalPrinterConfig } from "../../../common/printing/printers.ts"
import type { CashierDaySummary, CashierSummaryRow } from "../../../common/reports/cashier-summary.ts"
import { NOT_COUNTED_HERE } from "../../../common/reports/sales-at-home.ts"
import { fmtCurrency } from "../ticket-text.ts"
import type { DaySummaryByCashierTicketData } from "./print-records.ts"
import { fmtDateDMY, printReport, type ReportPaper } from "./report-paper.ts"

type Figures = CashierSummaryRow | CashierDaySummary["totals"]

export const printDaySummaryByCashier = (config: ThermalPrinterConfig, data: DaySummaryByCashierTicketData) =>
  printReport(config, "Error al imprimir el resumen por cajero", (paper) => {
    paper.header(data.company, { title: "RESUMEN POR CAJERO", period: fmtDateDMY(data.date), rule: "-" })
    // Returning here ends the layout only: printReport still feeds and cuts the paper, so an empty
    // day gives a short ticket.
    if (data.cashiers.length === 0) {
      paper.blank()
      paper.centred("Sin movimientos registrados.")
      return
    }
    for (const [place, cashier] of data.cashiers.entries()) renderCashierBlock(paper, cashier, place + 1)
    renderGrandSummary(paper, data.totals)
  })

/**
 * Adds up what was sold in cash, by transfer and on credit. Payments collected on credits are not
 * part of it; they have rows of their own.
 */
const salesOf = (figures: Figures) => addMoney(figures.cashSales, figures.transferSales, figures.creditSales)

function renderCashierBlock(paper: ReportPaper, cashier: CashierSummaryRow, number: number) {
  // A kind without sales leaves no row, and so no margin is worked out on zero. Sales of 100,000
  // with a profit of 25,000 print the row and, under it, the profit with a margin of 25 percent.
  const kind = (label: string, sales: number, profit: number) => {
    if (sales === 0) return
    paper.row(label, sales)
    paper.text(`  Gan. ${fmtCurrency(profit)} (${formatMargin(percentOf(profit, sales))})`)
  }
  const { count } = cashier.newCredits
  // Three new credits give "Credito (3):". The label is used only if there are credit sales, as
  // kind drops the row otherwise.
  const onCredit = count > 0 ? `Credito (${count}):` : "Credito:"
  paper.blockTitle(`${number} - ${cashier.userName.toUpperCase()}`)
  paper.sectionLabel("Ventas")
  kind("Efectivo:", cashier.cashSales, cashier.cashProfit)
  kind("Consignacion:", cashier.transferSales, cashier.transferProfit)
  kind(onCredit, cashier.creditSales, cashier.creditProfit)
  if (salesOf(cashier) === 0) paper.text("  Sin ventas")
  paper.totalRow("Subtotal ventas:", salesOf(cashier))
  renderCollections(paper, cashier)
  paper.totalRow("TOTAL VENTAS:", cashier.totalSales)
  if (cashier.salesCount > 0) paper.centred(`${cashier.salesCount} venta(s) emitida(s)`)
  renderPatrimonialBreakdown(paper, cashier)
  paper.blank()
}

/** Refunds on credits count against them: either side can be below zero, and the two can cancel out. */
function renderCollections(paper: ReportPaper, cashier: CashierSummaryRow) {
  const { creditPaymentsCash: cash, creditPaymentsTransfer: transfer } = cashier
  // Each side is tested, not their sum: 50,000 in cash and -50,000 by transfer add up to 0, yet
  // both rows must show.
  if (cash === 0 && transfer === 0) return
  paper.blank()
  paper.sectionLabel("Recaudo de cartera (abonos)")
  if (cash !== 0) paper.row("En efectivo:", cash)
  if (transfer !== 0) paper.row("Por consignacion:", transfer)
  paper.totalRow("Subtotal abonos:", cashier.creditPaymentsTotal)
}

function renderGrandSummary(paper: ReportPaper, totals: CashierDaySummary["totals"]) {
  paper.rule("=")
  paper.centred("TOTAL GENERAL", { bold: true })
  paper.blank()
  paper.row("Ventas:", salesOf(totals))
  // Refunds can bring this total below zero, so it is compared with zero instead of asking for a
  // positive amount.
  if (totals.creditPaymentsTotal !== 0) paper.row("Recaudo de cartera:", totals.creditPaymentsTotal)
  paper.largeTotalRow("TOTAL VENTAS:", totals.totalSales)
  if (totals.salesCount > 0) paper.centred(`${totals.salesCount} venta(s) en total`)
  paper.sentence(NOT_COUNTED_HERE)
  renderPatrimonialBreakdown(paper, totals)
}

/**
 * The percentage is the profit's share of all sales: 30,000 out of 120,000 is 25 percent. Nothing
 * here guards against sales of 0 as kind does, so percentOf has to accept them.
 */
function renderPatrimonialBreakdown(paper: ReportPaper, { totalSales, profit, surplus }: Figures) {
  paper.blank()
  paper.centred("-- Descomposicion patrimonial --")
  paper.row("Venta total:", totalSales)
  paper.row(`Ganancia (${formatMargin(percentOf(profit, totalSales))}):`, profit)
  paper.row("Excedente (reinv.):", surplus)
}
