/*
 * Prints the summary of one day. The figures go through buildDayBreakdown and closureSections,
 * which decide what sections and lines there are; the code here decides only how each kind of line
 * looks on paper. What customers and suppliers are owed or owe comes last, under a double rule.
 */
import { formatMargin } from "../../../common/formats/numbers.ts"
import type { ThermalPrinterConfig } from "../../../common/printing/printers.ts"
import {
  type ClosureLine,
  type ClosureSection,
  closureSections,
  OWED_NOW,
  owedAsOf,
} from "../../../common/reports/closure-lines.ts"
import { buildDayBreakdown } from "../../../common/reports/day-breakdown.ts"
import { fmtCurrency } from "../ticket-text.ts"
import type { DailyClosureTicketData } from "./print-records.ts"
import { fmtDateDMY, printReport, type ReportPaper } from "./report-paper.ts"

export const printDailyClosure = (config: ThermalPrinterConfig, data: DailyClosureTicketData) =>
  printReport(config, "Error al imprimir el resumen del día", (paper) => {
    const { sales, purchases, expensesTotal, carrierPaymentsTotal } = data
    // Without purchases the payments total goes in as undefined, not as 0, which leaves that case
    // for the breakdown to settle.
    const day = buildDayBreakdown({ ...sales, expensesTotal, carrierPaymentsTotal }, purchases?.paymentsTotal)
    paper.header(data.company, { title: "RESUMEN DEL DIA", period: fmtDateDMY(data.date) })
    for (const section of closureSections(day)) {
      printTitle(paper, section)
      for (const line of section.lines) printLine(paper, line)
      if (section.remark) paper.sentence(section.remark)
    }
    paper.rule("=")
    paper.row(OWED_NOW.byCustomers, sales.totalPendingCredits)
    // Left out when the purchases are unknown as well as when nothing is owed, whereas the
    // customers' debt prints even at 0.
    if (purchases && purchases.supplierDebt > 0) paper.row(OWED_NOW.toSuppliers, purchases.supplierDebt)
    const asOf = owedAsOf(data.date)
    if (asOf) paper.sentence(asOf)
  })

/**
 * NFD parts a letter from its accent and the pattern then drops the mark: "día" becomes "dia", and
 * "ñ" becomes "n".
 */
const withoutAccents = (text: string) => text.normalize("NFD").replace(/\p{M}/gu, "")

/**
 * The ticket's hint falls back on the general one when it is undefined. The profit section stands
 * out with a centred title between two rules, and prints no hint.
 */
function printTitle(paper: ReportPaper, { id, label, hint, ticketHint = hint }: ClosureSection) {
  const title = withoutAccents(label).toUpperCase()
  if (id !== "profit") return paper.blockTitle(title, withoutAccents(ticketHint))
  paper.blank()
  paper.rule("=")
  paper.centred(title, { bold: true })
  paper.rule()
}

/**
 * The first switch returns for the kinds without a plain amount or with a layout of their own,
 * which narrows the type to those that share the amount read after it. A new kind needs a case in
 * one of the two. A ticketLabel prints as it stands; only the general label loses its accents.
 */
function printLine(paper: ReportPaper, line: ClosureLine) {
  const label = line.ticketLabel ?? withoutAccents(line.label)
  switch (line.kind) {
    case "caption":
      return paper.sectionLabel(label)
    case "subcaption":
      return paper.text(label)
    case "banks":
      for (const { bankName, amount } of line.banks) paper.row(`  ${bankName}`, amount)
      return
    case "subtotal":
      paper.totalRow(label, line.amount)
      return paper.row(`  Ganancia (${formatMargin(line.margin)})`, line.profit)
    case "profitability":
    case "earned":
      return paper.row(`${label} (${formatMargin(line.margin)})`, line.amount)
    case "deducted":
      // The minus is put in front by hand and row prints a text unchanged, so 5,000 deducted shows
      // as "-$ 5.000". The amount is expected without a sign.
      return paper.row(label, `-${fmtCurrency(line.amount)}`)
  }
  // The ticket is printed once all is read, so that none is unknown.
  const amount = line.amount ?? 0
  switch (line.kind) {
    case "amount":
      return paper.row(label, amount)
    case "detail":
      return paper.row(`  ${label}`, amount)
    case "total":
    case "dayTotal":
      return paper.totalRow(label, amount)
    case "realProfit":
      return paper.largeTotalRow(label, amount)
    case "collected":
      paper.blank()
      paper.rule("=")
      paper.boldRow(label, amount)
      return paper.rule("=")
  }
}
