/*
 * Works out whether a credit is settled, undated, overdue, due today or still to come, and puts
 * that into words. Settled is ruled out first, so a paid credit never counts as overdue, whatever
 * its date. dueStatusOf and overdueTotals both ask isOverdue, which keeps a credit's status and
 * the totals in agreement.
 */
import { addStoredMoney, Decimal } from "../../../common/amounts.ts"
import { businessToday, type DayText } from "../../../common/business-day.ts"
import { formatCount } from "../../../common/formats/numbers.ts"
import type { CreditsReportData, CreditsReportRow } from "../../../common/reports/credits-report.ts"

/**
 * An empty saleNumber also gives way to the ticket number, which ?? would not do.
 */
export const creditLabelOf = ({ saleNumber, ticketNumber }: CreditsReportRow) => saleNumber || ticketNumber

export type DueStatus =
  | { kind: "settled" | "no-date"; days: null }
  /** From today to the due day, below 0 when that is past. */
  | { kind: "overdue" | "today" | "upcoming"; days: number }

type Owed = Pick<CreditsReportRow, "status" | "balance" | "dueDate">

/**
 * A balance of 0 or less settles a credit whatever its status says.
 */
const isSettled = ({ status, balance }: Owed) => status === "PAID" || balance <= 0

/**
 * Days are written year first, so comparing text compares dates: "2025-05-09" < "2025-05-10". A
 * credit due today is not overdue yet.
 */
export const isOverdue = (credit: Owed, today: DayText) =>
  !isSettled(credit) && credit.dueDate !== null && credit.dueDate < today

export function dueStatusOf(credit: Owed, today: DayText = businessToday()): DueStatus {
  if (isSettled(credit)) return { kind: "settled", days: null }
  if (!credit.dueDate) return { kind: "no-date", days: null }
  // until counts in days by default, not in months: from 2025-05-10 to 2025-07-01 is 52.
  const { days } = Temporal.PlainDate.from(today).until(credit.dueDate)
  return { kind: isOverdue(credit, today) ? "overdue" : days > 0 ? "upcoming" : "today", days }
}

export function dueLabel({ kind, days }: DueStatus): string {
  switch (kind) {
    case "settled":
      return "—"
    case "no-date":
      return "Sin fecha"
    case "overdue":
      // days is below 0 here, so -3 is turned into 3 for the text.
      return `Vencida hace ${formatCount(-days, "día", "días")}`
    case "today":
      return "Vence hoy"
    case "upcoming":
      return `${days === 1 ? "Falta" : "Faltan"} ${formatCount(days, "día", "días")}`
  }
}

export function overdueTotals(credits: readonly CreditsReportRow[], today: DayText = businessToday()) {
  const overdue = credits.filter((credit) => isOverdue(credit, today))
  return { count: overdue.length, balance: addStoredMoney(overdue.map(({ balance }) => balance)) }
}

/** Which part of the credit given has been paid, from 0 to 1. */
export function recoveredRatio({ total_amount, total_paid }: CreditsReportData["summary"]): number {
  // Without credit given there is nothing to divide by.
  if (total_amount <= 0) return 0
  // Payments above the total stay at 1: 120 of 100 would be 1.2.
  return Decimal.clamp(new Decimal(total_paid).div(total_amount), 0, 1).toNumber()
}
