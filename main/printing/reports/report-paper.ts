import type { DayText } from "../../../common/business-day.ts"
import { formatDayText } from "../../../common/formats/date-time.ts"
import type { PrintResult, ThermalPrinterConfig } from "../../../common/printing/printers.ts"
import type { TicketCompanyInfo } from "../company-header.ts"
import { printDocument } from "../print-document.ts"
import type { PrinterClient } from "../printer-client.ts"
import { fmtCurrency, fmtMoment, padTwoColumns, printable, TICKET_WIDTH } from "../ticket-text.ts"

const LARGE_WIDTH = TICKET_WIDTH / 2
const FOLDED = new RegExp(`\\S.{0,${TICKET_WIDTH - 1}}(?!\\S)`, "g")

export const fmtDateDMY = (day: DayText) => formatDayText(day, "DD/MM/YYYY")

const oneLine = (text: string) => printable(text).replaceAll("\n", " ")

/** The lines of which every report on paper is made. Each leaves the printer aligned to the left, in plain type. */
export class ReportPaper {
  readonly #printer: PrinterClient

  constructor(printer: PrinterClient) {
    this.#printer = printer
  }

  header(company: TicketCompanyInfo, { title = "", period = "", rule = "=" }) {
    this.#printer.alignCenter()
    this.#large(company.name || "EMPRESA")
    if (company.documentNumber) this.text(`NIT: ${company.documentNumber}`)
    if (company.address) this.text(company.address)
    if (company.phoneNumber) this.text(`Tel: ${company.phoneNumber}`)
    this.blank()
    this.rule(rule)
    this.#printer.printlnBold(title)
    this.text(period)
    this.text(`Impreso: ${fmtMoment(new Date())}`)
    this.rule(rule)
    this.#printer.alignLeft()
  }

  blank() {
    this.#printer.newLine()
  }

  rule(character = "-") {
    this.#printer.drawLine(character)
  }

  text(text: string) {
    this.#printer.println(text)
  }

  /** Breaks a text of ours between its words, none of which is wider than the paper. */
  sentence(text: string) {
    for (const line of text.match(FOLDED)!) this.text(line)
  }

  centred(text: string, { bold = false } = {}) {
    this.#printer.alignCenter()
    if (bold) this.#printer.printlnBold(text)
    else this.text(text)
    this.#printer.alignLeft()
  }

  blockTitle(title: string, hint?: string) {
    this.blank()
    this.#printer.printlnBold(title)
    if (hint) this.text(hint)
    this.rule()
  }

  sectionLabel(text: string) {
    this.#printer.printlnBold(text)
  }

  row(label: string, amount: number | string) {
    this.text(padTwoColumns(oneLine(label), typeof amount === "string" ? amount : fmtCurrency(amount)))
  }

  boldRow(label: string, amount: number) {
    this.#printer.printlnBold(padTwoColumns(label, fmtCurrency(amount)))
  }

  totalRow(label: string, amount: number) {
    this.rule()
    this.boldRow(label, amount)
  }

  /** Half as many columns fit: from a million on, the amount may need a line of its own. */
  largeTotalRow(label: string, amount: number) {
    const money = fmtCurrency(amount)
    this.rule()
    if (label.length + money.length < LARGE_WIDTH) this.#large(padTwoColumns(label, money, LARGE_WIDTH))
    else this.#large(label, money.padStart(LARGE_WIDTH))
  }

  /** Twice as high and wide, by the command that both brands know. */
  #large(...lines: string[]) {
    this.#printer.setTextQuadArea()
    this.#printer.setColumnWidth(LARGE_WIDTH)
    for (const line of lines) this.#printer.printlnBold(line)
    this.#printer.setColumnWidth(TICKET_WIDTH)
    this.#printer.setTextNormal()
  }
}

export const printReport = (
  config: ThermalPrinterConfig,
  failure: string,
  layOut: (paper: ReportPaper) => void,
): Promise<PrintResult> =>
  printDocument(config, failure, (printer) => {
    layOut(new ReportPaper(printer))
    printer.newLine()
    printer.cut()
  })
