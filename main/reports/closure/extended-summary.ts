/*
 * Puts together what was sold, spent and bought in a span of business days with what is owed and
 * held at the time of reading. One callback does the reads in turn on the same transaction, and
 * small mappers rename the figures into the Spanish keys of the report. Two kinds of figure meet
 * in the result: those limited by the bounds, and balances that take no dates.
 */
import { addMoney, marginOf } from "../../../common/amounts.ts"
import type { DayText } from "../../../common/business-day.ts"
import type { ExtendedSummary } from "../../../common/reports/extended-summary.ts"
import type { CashAccountsSnapshot } from "../../../common/treasury/cash-accounts.ts"
import type { Tx } from "../../database/data-source.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { fetchCashAccounts } from "../../treasury/accounts/cash-accounts.ts"
import { fetchTotalPendingCredits } from "../open-debts.ts"
import { inDaysSnapshot } from "./day-snapshot.ts"
import { fetchDirectTakings } from "./direct-takings.ts"
import {
  fetchCarrierPaymentsTotal,
  fetchExpensesTotal,
  fetchPendingFreight,
  fetchPurchaseFigures,
} from "./outflows.ts"
import { fetchSalesTotals } from "./sales-totals.ts"
import { amountOf, byTransfer, inCash } from "./takings.ts"

/**
 * The cash and transfer figures add up money rows, while credits, orders and totals come from the
 * invoices net of their notes.
 */
async function fetchExtendedSales(tx: Tx, bounds: Bounds): Promise<ExtendedSummary["ventas"]> {
  const { credits, orders, all } = await fetchSalesTotals(tx, bounds)
  const direct = await fetchDirectTakings(tx, bounds, "sold_at")
  return {
    efectivo: amountOf(inCash(direct)),
    electronico: amountOf(byTransfer(direct)),
    credito: credits.total,
    creditoGanancia: credits.profit,
    creditoMargen: marginOf(credits.profit, credits.total),
    pedidos: orders.total,
    total: all.total,
    ganancia: all.profit,
    margen: marginOf(all.profit, all.total),
  }
}

/**
 * What is not received is found by subtraction: 5 purchases for 1000 with 3 received for 600 leave
 * 2 for 400. The supplier debt and the pending freight cover what is open now, whatever the
 * bounds.
 */
async function fetchExtendedPurchases(tx: Tx, bounds: Bounds): Promise<ExtendedSummary["compras"]> {
  const { count, total, receivedCount, receivedTotal, ...money } = await fetchPurchaseFigures(tx, bounds)
  return {
    total,
    saldosPorPagar: money.supplierDebt,
    pagosElectronicos: money.paymentsTransfer,
    pagosEfectivo: money.paymentsCash,
    recibidas: { count: receivedCount, total: receivedTotal },
    noRecibidas: { count: count - receivedCount, total: addMoney(total, -receivedTotal) },
    abonosTransportistas: await fetchCarrierPaymentsTotal(tx, bounds),
    abonosTransportistasPendientes: await fetchPendingFreight(tx),
  }
}

function toCajas({ cashRegisters, banks, wallets, totals }: CashAccountsSnapshot): ExtendedSummary["cajas"] {
  // Copies just these three fields, so anything else on an account stays out of the report.
  // Registers go in under their user's name.
  const named = ({ id, name, balance }: (typeof wallets)[number]) => ({ id, nombre: name, balance })
  return {
    registros: cashRegisters.map((register) => named({ ...register, name: register.userName })),
    bancos: banks.map(named),
    wallets: wallets.map(named),
    totales: {
      cajas: totals.cashRegisters,
      bancos: totals.banks,
      wallets: totals.wallets,
      total: totals.grand,
    },
  }
}

export const buildExtendedSummaryResult = (from: DayText, to: DayText): Promise<ExtendedSummary> =>
  inDaysSnapshot(from, to, async (tx, bounds) => {
    // Sales and expenses are read ahead of the object because the real profit needs both: a profit
    // of 500 less 120 of variable expenses gives 380.
    const ventas = await fetchExtendedSales(tx, bounds)
    const expenses = await fetchExpensesTotal(tx, bounds)
    const { balance, count } = await fetchTotalPendingCredits(tx)
    return {
      from,
      to,
      ventas,
      gastos: { total: expenses },
      gananciaReal: addMoney(ventas.ganancia, -expenses),
      cartera: { balance, count },
      compras: await fetchExtendedPurchases(tx, bounds),
      cajas: toCajas(await fetchCashAccounts(tx)),
    }
  })
