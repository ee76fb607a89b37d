/*
 * Flattens one day's closure into the figures that its views show, filling in what the closure
 * leaves out. `buildDayBreakdown` does the work and asks `resolveDirectSales` for the part not
 * sold on credit, which is worked out from other figures when absent. Both only read the report
 * and keep no state, so they can be called again at will.
 */
import { addMoney, percentOf } from "../amounts.ts"
import type { CreditsBreakdown, DailyClosureReport } from "./daily-closure.ts"

type Always =
  | "cashSalesTotal"
  | "consignacionesVentas"
  | "consignacionesDetalle"
  | "ordersTotal"
  | "salesProfit"
  | "expensesTotal"
type NotAlways = "directSalesTotal" | "directSalesProfit" | "carrierPaymentsTotal"

/** What the breakdown needs of a closure. An older server, or the cloud service, may leave some of it out. */
export type ClosureFigures = Pick<DailyClosureReport, Always> &
  Partial<Pick<DailyClosureReport, NotAlways>> & {
    /**
     * `Omit` keeps the other credit figures required, while `Partial` brings the split by age back
     * as optional.
     */
    creditsBreakdown: Omit<CreditsBreakdown, "abonosByCreditAge"> & Partial<CreditsBreakdown>
  }

export function resolveDirectSales(report: ClosureFigures) {
  // `??` lets a reported 0 stand; only a missing total is rebuilt, as in 100 + 50 + 20 = 170.
  const total =
    report.directSalesTotal ??
    addMoney(report.cashSalesTotal, report.consignacionesVentas, report.ordersTotal)
  // `salesProfit` includes the new credits, so theirs comes off: 80 - 30 leaves 50.
  const profit =
    report.directSalesProfit ?? addMoney(report.salesProfit, -(report.creditsBreakdown.newCreditsProfit ?? 0))
  // Worked out from the two figures above, so that it agrees with them even when they were
  // rebuilt.
  return { total, profit, margin: percentOf(profit, total) }
}

/** The figures of a closure, the same on screen, in the PDF and on paper. Null stands for payments not yet known. */
export function buildDayBreakdown(report: ClosureFigures, purchasePayments: number | null = 0) {
  const { cashSalesTotal, consignacionesVentas, ordersTotal, salesProfit, expensesTotal } = report
  const credits = report.creditsBreakdown
  // Without this split the figures for today and previous fall to 0; `hasAge` tells those zeros
  // from real ones, and the flat figures still hold.
  const age = credits.abonosByCreditAge
  const direct = resolveDirectSales(report)
  const carrierPayments = report.carrierPaymentsTotal ?? 0
  const totalCashCollected = addMoney(cashSalesTotal, credits.abonosCash)
  const totalConsignCollected = addMoney(consignacionesVentas, credits.abonosConsignacion)
  const consignCollectTodayDetail = age?.today.consignacionDetalle ?? []
  const consignCollectPreviousDetail = age?.previous.consignacionDetalle ?? []
  // Profit of the day's new credits that their own payments have not yet earned: 30 - 12 = 18.
  // More earned than that gives 0, not a gain. Without the split, all of it counts as uncollected.
  const uncollectedCreditProfit = Math.max(
    0,
    addMoney(credits.newCreditsProfit ?? 0, -(age?.today.profit ?? 0)),
  )
  // `totalOutflows` stays null while purchase payments are unknown, as a partial sum would look
  // complete. `realProfit` loses only variable expenses and uncollected profit: 80 - 20 - 18 = 42.
  return {
    hasAge: Boolean(age),
    cashSale: cashSalesTotal,
    cashCollectToday: age?.today.cash ?? 0,
    cashCollectPrevious: age?.previous.cash ?? 0,
    cashCollectFlat: credits.abonosCash,
    totalCashCollected,

    consignSale: consignacionesVentas,
    consignSaleDetail: report.consignacionesDetalle,
    // Below zero on a day that refunded more on credits than it collected.
    hasConsignCollection:
      credits.abonosConsignacion !== 0 ||
      consignCollectTodayDetail.length + consignCollectPreviousDetail.length > 0,
    consignCollectToday: age?.today.consignacion ?? 0,
    consignCollectPrevious: age?.previous.consignacion ?? 0,
    consignCollectFlat: credits.abonosConsignacion,
    consignCollectTodayDetail,
    consignCollectPreviousDetail,
    consignCollectFlatDetail: credits.abonosConsignacionDetalle,
    totalConsignCollected,
    totalCollected: addMoney(totalCashCollected, totalConsignCollected),

    saleCash: cashSalesTotal,
    saleConsign: consignacionesVentas,
    saleOrders: ordersTotal,
    directTotal: direct.total,
    directProfit: direct.profit,
    directMargin: direct.margin,
    saleCredit: credits.newCreditsTotal,
    saleCreditProfit: credits.newCreditsProfit,
    saleCreditMargin: percentOf(credits.newCreditsProfit ?? 0, credits.newCreditsTotal),
    hasCredit: credits.newCreditsTotal > 0,
    totalSaleDay: addMoney(cashSalesTotal, consignacionesVentas, ordersTotal, credits.newCreditsTotal),
    saleProfit: salesProfit,
    saleMargin: percentOf(salesProfit, addMoney(direct.total, credits.newCreditsTotal)),

    purchasePayments,
    carrierPayments,
    variableExpenses: expensesTotal,
    totalOutflows:
      purchasePayments === null ? null : addMoney(purchasePayments, carrierPayments, expensesTotal),

    grossProfit: salesProfit,
    uncollectedCreditProfit,
    realProfit: addMoney(salesProfit, -expensesTotal, -uncollectedCreditProfit),
  }
}

export type ClosureBreakdown = ReturnType<typeof buildDayBreakdown>
