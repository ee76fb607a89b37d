/*
 * Gathers what the three report tickets print. Each builder describes its reads as route calls,
 * and readAll makes them together through lanOrLocal, which receives both the request and the way
 * to run it here. The answers are then joined with the company's details in the shape the ticket
 * header takes. Nothing is printed here: a builder's result goes to the matching print function.
 */
import type { CompanyIdentity } from "../../../common/access/business.ts"
import type { DayText } from "../../../common/business-day.ts"
import type { CashierDaySummary } from "../../../common/reports/cashier-summary.ts"
import type { DailyClosureReport } from "../../../common/reports/daily-closure.ts"
import type { ClosureFigures } from "../../../common/reports/day-breakdown.ts"
import type { ExtendedSummary } from "../../../common/reports/extended-summary.ts"
import type { DayPurchases, TodaySummary } from "../../../common/reports/today-summary.ts"
import { companies } from "../../access/business/company.routes.ts"
import { dashboard } from "../../reports/dashboard.routes.ts"
import { reports } from "../../reports/reports.routes.ts"
import { type RouteCall, routeCall } from "../../service-access/bridge/route-calls.ts"
import { lanOrLocal } from "../../service-access/lan/lan-client.ts"
import { type TicketCompanyInfo, toTicketCompanyInfo } from "../company-header.ts"
import { required } from "../on-this-printer.ts"

export interface DailyClosureTicketData {
  date: DayText
  company: TicketCompanyInfo
  /**
   * The two totals left out here are fields of their own below. The ticket puts them back after
   * spreading sales, so theirs are the values that count.
   */
  sales: Omit<ClosureFigures, "expensesTotal" | "carrierPaymentsTotal"> & {
    /** What customers owe. */
    totalPendingCredits: number
  }
  /**
   * Null means that the figures were not sent, which is not the same as a day without purchases.
   */
  purchases: DayPurchases | null
  expensesTotal: number
  carrierPaymentsTotal: number
}

export type DaySummaryByCashierTicketData = CashierDaySummary & { company: TicketCompanyInfo }
export type ExtendedSummaryTicketData = ExtendedSummary & { company: TicketCompanyInfo }

/** Waits for all reads, so that of several that fail the first in the list is the one told. */
async function readAll<Payloads extends unknown[]>(
  ...reads: [call: RouteCall, what: string][]
): Promise<Payloads> {
  const results = await Promise.all(
    reads.map(([{ method, path, body, runHere }]) => lanOrLocal(method, path, body, runHere)),
  )
  // Looks at the answers in the order of the list, whichever arrived first. The text completes a
  // sentence, so each name brings its article: "No se pudo obtener el cierre diario". The cast
  // checks nothing: the caller's types must follow the order of its calls.
  return results.map((read, place) => required(read, `No se pudo obtener ${reads[place]![1]}`)) as Payloads
}

/**
 * Every builder lists this read last, so a failure of the report itself is told before one of the
 * company.
 */
const COMPANY: [RouteCall, string] = [routeCall(companies, "GET /"), "la información de la empresa"]

export async function buildDailyClosureTicketData(date: DayText): Promise<DailyClosureTicketData> {
  const [closure, today, company] = await readAll<[DailyClosureReport, TodaySummary, CompanyIdentity]>(
    [routeCall(reports, "GET /daily-closure", { query: { date } }), "el cierre diario"],
    [routeCall(dashboard, "GET /today", { query: { date } }), "el resumen del día"],
    COMPANY,
  )
  // The date printed is the one in the report. The pending credits arrive as an object, and their
  // balance has to come after the spread to take its place.
  return {
    date: closure.date,
    company: toTicketCompanyInfo(company),
    sales: { ...closure, totalPendingCredits: closure.totalPendingCredits.balance },
    expensesTotal: closure.expensesTotal,
    // An older server, or the cloud service, may send neither.
    purchases: today.purchases ?? null,
    carrierPaymentsTotal: closure.carrierPaymentsTotal ?? 0,
  }
}

/**
 * For reports that need no reshaping: their fields stay at the top level, and the company is added
 * after them.
 */
async function withCompany<Report>(call: RouteCall, what: string) {
  const [report, company] = await readAll<[Report, CompanyIdentity]>([call, what], COMPANY)
  return { ...report, company: toTicketCompanyInfo(company) }
}

export const buildDaySummaryByCashierTicketData = (date: DayText): Promise<DaySummaryByCashierTicketData> =>
  withCompany<CashierDaySummary>(
    routeCall(dashboard, "GET /today-by-cashier", { query: { date } }),
    "el resumen por cajero",
  )

export const buildExtendedSummaryTicketData = (
  from: DayText,
  to: DayText,
): Promise<ExtendedSummaryTicketData> =>
  withCompany<ExtendedSummary>(
    routeCall(reports, "GET /extended-summary", { query: { from, to } }),
    "el resumen extendido",
  )
