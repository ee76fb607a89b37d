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

export interface DailyClosureTicketData {
  date: DayText
  company: TicketCompanyInfo
  sales: Omit<ClosureFigures, "expensesTotal" | "carrierPaymentsTotal"> & {
    /** What customers owe. */
    totalPendingCredits: number
  }
  purchases: DayPurchases | null
  expensesTotal: number
  carrierPaymentsTotal: number
}

export type DaySummaryByCashierTicketData = CashierDaySummary & { company: TicketCompanyInfo }
export type ExtendedSummaryTicketData = ExtendedSummary & { company: TicketCompanyInfo }

/** Starts a read and gives the way to its payload: of several that fail, the first that is asked for is the one told. */
function start<Payload>({ method, path, body, runHere }: RouteCall, what: string): () => Promise<Payload> {
  const reading = lanOrLocal(method, path, body, runHere)
  return async () => {
    const { payload, error } = await reading
    if (!payload) throw new Error(error || `No se pudo obtener ${what}`)
    return payload as Payload
  }
}

async function withCompany<Report>(call: RouteCall, what: string, ...alsoFirst: (() => Promise<unknown>)[]) {
  const report = start<Report>(call, what)
  const company = start<CompanyIdentity>(routeCall(companies, "GET /"), "la información de la empresa")
  for (const read of [report, ...alsoFirst]) await read()
  return { ...(await report()), company: toTicketCompanyInfo(await company()) }
}

export async function buildDailyClosureTicketData(date: DayText): Promise<DailyClosureTicketData> {
  const query = { date }
  const today = start<TodaySummary>(routeCall(dashboard, "GET /today", { query }), "el resumen del día")
  const { company, expensesTotal, carrierPaymentsTotal, ...closure } = await withCompany<DailyClosureReport>(
    routeCall(reports, "GET /daily-closure", { query }),
    "el cierre diario",
    today,
  )
  return {
    date: closure.date,
    company,
    sales: { ...closure, totalPendingCredits: closure.totalPendingCredits.balance },
    // An older server, or the cloud service, may send neither.
    purchases: (await today()).purchases ?? null,
    expensesTotal,
    carrierPaymentsTotal: carrierPaymentsTotal ?? 0,
  }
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
