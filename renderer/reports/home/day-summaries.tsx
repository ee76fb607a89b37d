/*
 * Turns one day's summary into two cards, one for sales and one for purchases. Neither card
 * fetches: the caller hands both the same kind of query result. The sales card lists what came in
 * by cash, transfer, credit and orders, then adds a balancing line so that the lines agree with
 * the total below them. The purchases card narrows the query to its `purchases` part and passes on
 * only data, error and refetch, so its data stays undefined until the day has arrived.
 */
import type { UseQueryResult } from "@tanstack/react-query"
import { addMoney, percentOf } from "../../../common/amounts.ts"
import { formatCurrency, formatMargin } from "../../../common/formats/numbers.ts"
import { NOT_PAID_IN_MONEY } from "../../../common/reports/sales-at-home.ts"
import type { TodaySummary } from "../../../common/reports/today-summary.ts"
import { CountPill } from "../../shell/kit/badge.tsx"
import { DashboardCard, LoadedCard } from "../cards/dashboard-card.tsx"
import { MetricRow, MetricSection, ResultRow } from "../cards/metric-rows.tsx"

/**
 * The props of both cards, which lets a single query feed the two.
 */
interface DayCard {
  /**
   * The whole query result and not just its data, because the cards also need its error and its
   * refetch to stand in for figures that did not load.
   */
  today: UseQueryResult<TodaySummary>
}

/**
 * The margin is the profit as a share of the credits' own total, not of the day's sales: a profit
 * of 20,000 on credits of 80,000 is a quarter.
 */
const describeCredits = ({ profit, total }: TodaySummary["newCredits"]) =>
  `Ganancia ${formatCurrency(profit)} · ${formatMargin(percentOf(profit, total))}`

/** What the lines leave of the total: a sale counts whatever was paid, and money on the day on which it came in. */
const unpaidSales = ({ totalSales, cashSales, transferSales, creditSales, ordersTotal }: TodaySummary) =>
  addMoney(totalSales, -cashSales, -transferSales, -creditSales, -ordersTotal)

/**
 * Balances the card, with the sign choosing the label. With sales of 100,000, 70,000 in cash and
 * 20,000 by transfer, the 10,000 left over is positive and reads as not paid in money. With 90,000
 * in cash and 30,000 by transfer, the lines exceed the total by 20,000, so -20,000 is put down to
 * sales of other days, in the liability tone. At exactly 0 the component returns false, which
 * React draws as nothing.
 */
const Unpaid = ({ amount }: { amount: number }) =>
  amount !== 0 && (
    <MetricRow
      label={amount > 0 ? NOT_PAID_IN_MONEY : "De ventas de otros días"}
      value={amount}
      tone={signed(amount, "asset")}
    />
  )

/** What was sold today, what of it pays for the goods, and what is left. */
export const OverallSummary = ({ today }: DayCard) => (
  <LoadedCard title="Ventas del día" what="las ventas del día" rows={8} query={today}>
    {(day) => (
      <DashboardCard
        title="Ventas del día"
        description="Ventas, reinversión y ganancia real"
        actions={<CountPill count={day.salesCount} singular="venta" plural="ventas" />}
      >
        <MetricSection>
          <MetricRow label="Ventas en efectivo" value={day.cashSales} tone="asset" />
          <MetricRow label="Consignaciones" value={day.transferSales} tone="asset" />
          {day.creditSales > 0 && (
            <MetricRow
              label="Créditos del día"
              value={day.creditSales}
              tone="asset"
              hint={describeCredits(day.newCredits)}
            />
          )}
          {day.ordersTotal > 0 && (
            <MetricRow
              label="Pedidos (facturación)"
              value={day.ordersTotal}
              tone="asset"
              hint="Facturado, aún sin cobrar"
            />
          )}
          <Unpaid amount={unpaidSales(day)} />
          <ResultRow strong label="Total ventas" value={day.totalSales} />
        </MetricSection>
        <MetricSection
          title="Reinversión"
          note="Costo de los productos vendidos: se reinvierte para reponer inventario."
        >
          <MetricRow label="Ganancia del día" value={day.salesProfit} tone="liability" />
          <ResultRow label="Excedente" value={day.salesSurplus} tone={signed(day.salesSurplus, "info")} />
        </MetricSection>
        <MetricSection
          title="Ganancia real"
          note="Cuenta todo lo vendido hoy, también lo que falta por cobrar."
        >
          <MetricRow label="Ganancia del día" value={day.salesProfit} tone="asset" />
          <MetricRow
            label="Gastos del día"
            value={day.expenses}
            tone="liability"
            hint="No incluye gastos fijos"
          />
          <ResultRow
            strong
            label="Ganancia real"
            value={day.salesRealProfit}
            tone={signed(day.salesRealProfit, "asset")}
          />
        </MetricSection>
      </DashboardCard>
    )}
  </LoadedCard>
)

/**
 * Zero keeps the given tone; only a loss turns to liability. The components above may use this
 * constant before its declaration because they call it while rendering, after the module has been
 * evaluated. It doesn't suit a debt, where the positive amount is the bad one, so the supplier
 * balance below picks its tone by itself.
 */
const signed = (value: number, tone: "asset" | "info") => (value >= 0 ? tone : "liability")

/** What was bought today, what was paid for it, and all that is still owed. */
export const PurchasesSummary = ({ today: { data, error, refetch } }: DayCard) => (
  <LoadedCard
    title="Compras del día"
    what="las compras del día"
    rows={5}
    query={{ data: data?.purchases, error, refetch }}
  >
    {(purchases) => (
      <DashboardCard
        title="Compras del día"
        description="Compras, abonos y deuda con proveedores"
        actions={<CountPill count={purchases.count} singular="compra" plural="compras" />}
      >
        <MetricSection>
          <MetricRow label="Total comprado" value={purchases.total} tone="liability" />
        </MetricSection>
        <MetricSection title="Abonos a proveedores">
          <MetricRow label="En efectivo" value={purchases.paymentsCash} />
          <MetricRow label="En consignación" value={purchases.paymentsTransfer} />
          <ResultRow strong label="Total abonado hoy" value={purchases.paymentsTotal} />
        </MetricSection>
        <MetricSection
          title="Deuda con proveedores"
          note="Saldo total por pagar, sin importar la fecha de la compra."
        >
          <ResultRow
            strong
            label="Saldo pendiente"
            value={purchases.supplierDebt}
            tone={purchases.supplierDebt > 0 ? "liability" : "neutral"}
          />
        </MetricSection>
      </DashboardCard>
    )}
  </LoadedCard>
)
