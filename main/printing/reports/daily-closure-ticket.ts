import type { ThermalPrinterConfig } from "../../../common/printing/printers.ts"
import type { BankAmount } from "../../../common/reports/daily-closure.ts"
import { buildDayBreakdown, type ClosureBreakdown } from "../../../common/reports/day-breakdown.ts"
import { fmtCurrency } from "../ticket-text.ts"
import type { DailyClosureTicketData } from "./print-records.ts"
import { fmtDateDMY, fmtPercent, printReport, type ReportPaper } from "./report-paper.ts"

export const printDailyClosure = (config: ThermalPrinterConfig, data: DailyClosureTicketData) =>
  printReport(config, "Error al imprimir el resumen del día", (paper) => {
    const { sales, purchases, expensesTotal, carrierPaymentsTotal } = data
    const day = buildDayBreakdown({ ...sales, expensesTotal, carrierPaymentsTotal }, purchases?.paymentsTotal)
    paper.header(data.company, { title: "RESUMEN DEL DIA", period: fmtDateDMY(data.date) })
    renderCash(paper, day)
    renderConsignments(paper, day)
    renderTotalCollected(paper, day)
    renderSales(paper, day)
    renderOutflows(paper, day)
    renderRealProfit(paper, day)
    paper.rule("=")
    paper.row("Cartera pendiente clientes", sales.totalPendingCredits)
    if (purchases && purchases.supplierDebt > 0) paper.row("Deuda con proveedores", purchases.supplierDebt)
  })

function renderCash(paper: ReportPaper, day: ClosureBreakdown) {
  paper.blockTitle("EFECTIVO RECAUDADO", "Dinero en efectivo que entro hoy")
  paper.row("Venta en efectivo", day.cashSale)
  if (day.hasAge) {
    paper.row("  Recaudo creditos del dia", day.cashCollectToday)
    paper.row("  Recaudo creditos anteriores", day.cashCollectPrevious)
  } else paper.row("  Recaudo creditos en efectivo", day.cashCollectFlat)
  paper.totalRow("Total efectivo recaudado", day.totalCashCollected)
}

function renderConsignments(paper: ReportPaper, day: ClosureBreakdown) {
  const bankLines = (banks: BankAmount[], label?: string) => {
    if (label && banks.length > 0) paper.text(label)
    for (const { bankName, amount } of banks) paper.row(`  ${bankName}`, amount)
  }
  paper.blockTitle("CONSIGNACIONES RECAUDADAS", "Dinero por consignacion que entro hoy")
  paper.row("Venta por consignacion", day.consignSale)
  bankLines(day.consignSaleDetail)
  if (day.hasConsignCollection) {
    paper.sectionLabel("Recaudo de creditos por consignacion")
    if (day.hasAge) {
      bankLines(day.consignCollectTodayDetail, "Del dia")
      bankLines(day.consignCollectPreviousDetail, "Dias anteriores")
    } else bankLines(day.consignCollectFlatDetail)
  }
  paper.totalRow("Total consignaciones recaudado", day.totalConsignCollected)
}

function renderTotalCollected(paper: ReportPaper, day: ClosureBreakdown) {
  paper.blank()
  paper.rule("=")
  paper.boldRow("TOTAL RECAUDADO", day.totalCollected)
  paper.rule("=")
}

function renderSales(paper: ReportPaper, day: ClosureBreakdown) {
  paper.blockTitle("VENTA DEL DIA", "Lo vendido hoy (contado + credito)")
  paper.row("Venta del dia en efectivo", day.saleCash)
  paper.row("Venta del dia en consignacion", day.saleConsign)
  if (day.saleOrders > 0) paper.row("Pedidos (facturacion)", day.saleOrders)
  if (day.hasCredit) {
    paper.totalRow("Total venta de contado", day.directTotal)
    paper.row(`  Ganancia (${fmtPercent(day.directMargin)})`, day.directProfit)
    paper.totalRow("Venta a credito del dia", day.saleCredit)
    paper.row(`  Ganancia (${fmtPercent(day.saleCreditMargin)})`, day.saleCreditProfit)
  }
  paper.totalRow("Total venta del dia", day.totalSaleDay)
  paper.row(`Rentabilidad (${fmtPercent(day.saleMargin)})`, day.saleProfit)
}

function renderOutflows(paper: ReportPaper, day: ClosureBreakdown) {
  paper.blockTitle("SALIDAS DE DINERO", "Solo los gastos variables restan")
  paper.row("Abonos a compras", day.purchasePayments)
  if (day.carrierPayments > 0) paper.row("Abonos a transportistas", day.carrierPayments)
  paper.row("Gastos variables", day.variableExpenses)
  paper.totalRow("Total salidas de dinero", day.totalOutflows)
}

function renderRealProfit(paper: ReportPaper, day: ClosureBreakdown) {
  paper.blank()
  paper.rule("=")
  paper.centred("GANANCIA REAL DEL DIA", { bold: true })
  paper.rule()
  paper.row(`Ganancia venta (${fmtPercent(day.saleMargin)})`, day.grossProfit)
  paper.row("(-) Gastos variables", `-${fmtCurrency(day.variableExpenses)}`)
  if (day.uncollectedCreditProfit > 0) {
    paper.row("(-) Credito sin cobrar", `-${fmtCurrency(day.uncollectedCreditProfit)}`)
  }
  paper.largeTotalRow("GANANCIA REAL", day.realProfit)
}
