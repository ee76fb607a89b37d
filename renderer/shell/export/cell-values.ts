import { roundMoney, roundToDecimals } from "../../../common/amounts.ts"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { Cell, FormattedNumber } from "./sheet-file.ts"

export type CellFormat = "text" | "integer" | "number" | "currency" | "date" | "datetime" | "boolean"

const writeDay = (moment: Date) => formatInMachineZone(moment, "DD/MM/YYYY")

const writeMoment = (moment: Date) =>
  formatInMachineZone(moment, "DD/MM/YYYY, hh:mm aa").replace(". m.", ".\u00a0m.")

const ofNumber = (write: (value: number) => Cell) => (raw: unknown) =>
  Number.isFinite(Number(raw)) ? write(Number(raw)) : ""

function ofMoment(raw: unknown, write: (moment: Date) => string): string {
  const moment = new Date(raw as string)
  return Number.isNaN(moment.getTime()) ? String(raw) : write(moment)
}

const WRITERS: Record<CellFormat, (raw: unknown) => Cell> = {
  text: String,
  integer: ofNumber((value) => Math.trunc(value) || 0),
  number: ofNumber((value) => roundToDecimals(value, 2)),
  currency: ofNumber((value) => formatCurrency(value, 0)),
  // A bare day would be read as midnight in Greenwich, which is the day before here.
  date: (raw) => {
    const isDay = typeof raw === "string" && /^\d{4}-\d\d-\d\d$/.test(raw) && !Number.isNaN(Date.parse(raw))
    return isDay ? raw.split("-").reverse().join("/") : ofMoment(raw, writeDay)
  },
  datetime: (raw) => ofMoment(raw, writeMoment),
  boolean: (raw) => (raw ? "Sí" : "No"),
}

/** Never fails: what cannot be written in its format is left empty or written as it came. */
export const formatValue = (raw: unknown, format: CellFormat = "text"): Cell =>
  raw === undefined || raw === null || raw === "" ? "" : WRITERS[format](raw)

const WHOLE_PESOS = '"$\u00a0"#,##0;-"$\u00a0"#,##0'

/** The same for a workbook, where money looks as it does elsewhere and can be added up. */
export function workbookValue(raw: unknown, format?: CellFormat): Cell | FormattedNumber {
  const cell = formatValue(raw, format)
  return format === "currency" && cell !== "" ? { t: "n", v: roundMoney(Number(raw)), z: WHOLE_PESOS } : cell
}
