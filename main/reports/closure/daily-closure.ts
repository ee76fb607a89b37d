/*
 * Builds the closing report of one business day in two stages: it reads all its rows in one
 * snapshot, then works out the figures in memory without going back to the database. Money of
 * sales without a credit and money paid on credits arrive as separate lists and stay apart until
 * the last sums. Two views of profit come out of them: one follows what was sold, the other what
 * credit payments brought in.
 */
import { sql } from "kysely"
import { addMoney, marginOf } from "../../../common/amounts.ts"
import type { DayText } from "../../../common/business-day.ts"
import type { NoteType } from "../../../common/enumerations.ts"
import type {
  AbonoGroup,
  AdjustmentNoteLine,
  DailyClosureReport,
} from "../../../common/reports/daily-closure.ts"
import type { Tx } from "../../database/data-source.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { fetchTotalPendingCredits } from "../open-debts.ts"
import { businessDayOf, ON_CREDIT, SALE_MOMENT, soldWithin, within } from "../sale-terms.ts"
import { CUSTOMER_NAME } from "../ticket-heading.ts"
import { type CreditTaking, fetchCreditTakings } from "./credit-takings.ts"
import { inDaySnapshot } from "./day-snapshot.ts"
import { type DirectTaking, fetchDirectTakings } from "./direct-takings.ts"
import { fetchCarrierPaymentsTotal, fetchExpenseLines } from "./outflows.ts"
import { fetchCreditsAndOrders } from "./sales-totals.ts"
import { amountOf, byTransfer, inCash, perBank } from "./takings.ts"

/** One day's notes on the sales of other days. The voids of those are among them. */
async function fetchAdjustmentNotes(tx: Tx, bounds: Bounds): Promise<AdjustmentNoteLine[]> {
  // The day is that of the note, not of its sale. Notes on the day's own sales are left out
  // because the direct takings already count them: a note made on Tuesday for Monday's sale
  // changes Monday's takings and is listed here on Tuesday.
  const { rows } = await sql<AdjustmentNoteLine>`
    select note_number as "noteNumber", note_type as "noteType", operation_type as "operationType", note.total,
      sale.ticket_number as "originalInvoiceNumber", ${businessDayOf(SALE_MOMENT)} as "originalInvoiceDate",
      ${CUSTOMER_NAME} as "customerName"
    from credit_notes note join sale_invoices sale on sale.id = note.original_invoice_id
    where ${within(sql`note.created_at`, bounds)} and not ${soldWithin(bounds)} and not ${ON_CREDIT}
    order by note.created_at, note.id`.execute(tx)
  return rows
}

/**
 * Profit takes the view that payments recover the cost first. With a cost of 60 and 50 paid
 * earlier, a payment of 30 yields 20; refunding those 30 yields -20.
 */
function buildAbonoGroup(takings: CreditTaking[]): AbonoGroup {
  const cash = amountOf(inCash(takings))
  const consignacion = amountOf(byTransfer(takings))
  const total = addMoney(cash, consignacion)
  const profit = addMoney(...takings.map(({ profitBeyondCost }) => profitBeyondCost))
  return {
    cash,
    consignacion,
    consignacionDetalle: perBank(takings),
    total,
    profit,
    margin: marginOf(profit, total),
  }
}

/**
 * The reads share one transaction and run one after another. With "sold_at", a payment collected
 * again later still counts on the day of its sale. The pending credits get no bounds, so the
 * chosen day does not limit them.
 */
const readClosure = (date: DayText) =>
  inDaySnapshot(date, async (tx, bounds) => ({
    sold: await fetchCreditsAndOrders(tx, bounds),
    direct: await fetchDirectTakings(tx, bounds, "sold_at"),
    onCredits: await fetchCreditTakings(tx, bounds),
    ...(await fetchExpenseLines(tx, bounds)),
    carrierPaymentsTotal: await fetchCarrierPaymentsTotal(tx, bounds),
    totalPendingCredits: await fetchTotalPendingCredits(tx),
    adjustmentNotes: await fetchAdjustmentNotes(tx, bounds),
  }))

export async function buildDailyClosureResult(date: DayText): Promise<DailyClosureReport> {
  const read = await readClosure(date)
  const { sold, direct, onCredits, expensesDetail, fixedExpensePayments, adjustmentNotes } = read

  const [cash, transfers] = [inCash(direct), byTransfer(direct)]
  // Cash holds payments and notes alike, so the three kinds add up to netSales: payments of 1000,
  // credit notes of -200 and debit notes of 50 make 850.
  const cashOf = (kind: DirectTaking["kind"]) => amountOf(cash.filter((taking) => taking.kind === kind))
  const [netSales, consignacionesVentas] = [amountOf(cash), amountOf(transfers)]
  // Orders count as sales here, but finalTotal leaves them out.
  const directSalesTotal = addMoney(netSales, consignacionesVentas, sold.orders.total)
  // Rounded once: a sale paid half in each way may leave half a cent of its cost on both sides.
  const cost = addMoney(...[...cash, ...transfers].map((taking) => taking.cost))
  // Orders bring a profit with their cost already taken off. Takings of 850 and 150, a cost of 600
  // and an order profit of 40 give 440.
  const directSalesProfit = addMoney(netSales, consignacionesVentas, -cost, sold.orders.profit)

  const newCreditsProfit = sold.credits.profit
  // Never add this to the profit below: both contain directSalesProfit, and a credit sold and paid
  // on the same day can earn in each.
  const salesProfit = addMoney(directSalesProfit, newCreditsProfit)
  const abonos = buildAbonoGroup(onCredits)
  // Splits the same rows by age, but each group rounds its own profit, so the two may miss the
  // whole by a cent.
  const abonosOf = (age: CreditTaking["age"]) =>
    buildAbonoGroup(onCredits.filter((taking) => taking.age === age))
  const profit = addMoney(directSalesProfit, abonos.profit)

  const expensesTotal = addMoney(...expensesDetail.map(({ amount }) => amount))
  // These sums only feed the summary of notes; no takings or profit include them.
  const adjusted = (type: NoteType) =>
    addMoney(...adjustmentNotes.filter(({ noteType }) => noteType === type).map(({ total }) => total))

  // Each margin divides by the money its profit came from: payments on credits for profit, new
  // credits for salesProfit. The carrier payments are reported without being subtracted in
  // finalTotal.
  return {
    date,
    cashSalesTotal: netSales,
    salesBreakdown: {
      grossSales: cashOf("PAYMENT"),
      creditNotes: Math.abs(cashOf("CREDIT")),
      debitNotes: cashOf("DEBIT"),
      netSales,
    },
    consignacionesVentas,
    consignacionesDetalle: perBank(direct).filter(({ amount }) => amount !== 0),
    ordersTotal: sold.orders.total,
    directSalesTotal,
    directSalesProfit,
    directSalesMargin: marginOf(directSalesProfit, directSalesTotal),
    creditsBreakdown: {
      newCreditsCount: sold.credits.count,
      newCreditsTotal: sold.credits.total,
      newCreditsProfit,
      newCreditsMargin: marginOf(newCreditsProfit, sold.credits.total),
      abonosCash: abonos.cash,
      abonosConsignacion: abonos.consignacion,
      abonosConsignacionDetalle: abonos.consignacionDetalle,
      abonosTotal: abonos.total,
      abonosByCreditAge: { previous: abonosOf("previous"), today: abonosOf("today") },
      pendingBalance: sold.credits.balance,
    },
    expensesTotal,
    carrierPaymentsTotal: read.carrierPaymentsTotal,
    expensesDetail,
    fixedExpensePaymentsTotal: addMoney(...fixedExpensePayments.map(({ paidAmount }) => paidAmount)),
    fixedExpensePayments,
    finalTotal: addMoney(netSales, consignacionesVentas, abonos.total, -expensesTotal),
    profit,
    margin: marginOf(profit, addMoney(directSalesTotal, abonos.total)),
    salesProfit,
    salesMargin: marginOf(salesProfit, addMoney(directSalesTotal, sold.credits.total)),
    creditsProfit: abonos.profit,
    creditsMargin: abonos.margin,
    totalPendingCredits: read.totalPendingCredits,
    adjustmentNotes,
    adjustmentNotesSummary: {
      count: adjustmentNotes.length,
      totalCredit: adjusted("CREDIT"),
      totalDebit: adjusted("DEBIT"),
    },
  }
}
