/*
 * Shows the totals of the period above the sales report, all taken from the summary the server
 * sends except the margin, which is worked out here. Whoever may not see profit gets revenue and
 * the two counts, without cost, profit or margin.
 */
import { percentOf } from "../../../common/amounts.ts"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { SalesReportSummary } from "../../../common/reports/sales-report.ts"
import {
  ReportSummaryCell,
  SummaryLead,
  SummaryShares,
  SummarySkeleton,
  SummarySurface,
} from "../../shell/kit/figures/summary.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"

export function SalesReportSummaryCards({
  summary,
  isLoading,
}: {
  summary: SalesReportSummary | undefined
  isLoading: boolean
}) {
  // Decides three places at once: the footer with the shares, the two last cells, and the height
  // of the lead cell, which needs a single row without its footer.
  const { canViewProfit } = usePermissions()
  // The placeholder is only for the first reading. Once there is a summary it stays while a newer
  // one loads, and with neither a summary nor a reading under way nothing is drawn, rather than
  // zeros.
  if (!summary) return isLoading && <SummarySkeleton />
  const { total_notes_count: notes, total_orders_count: orders, total_profit: profit } = summary
  // Taken from the totals of the period: a profit of 100 on a revenue of 1000 gives 10. The same
  // text serves the spoken label and the last cell.
  const margin = formatNumber(percentOf(profit, summary.total_revenue), 1)
  return (
    <SummarySurface ariaLabel="Resumen del periodo">
      <SummaryLead
        className={canViewProfit ? undefined : "row-span-1!"}
        label="Ingresos del periodo"
        value={formatCurrency(summary.total_revenue)}
        hint="Consolidado: ventas − notas crédito + notas débito"
        footer={
          canViewProfit && (
            <SummaryShares
              ratio={summary.average_margin / 100}
              ariaLabel={`Ganancia: ${margin}% de los ingresos`}
              filled={{ label: "Ganancia", value: profit }}
              rest={{ label: "Costo", value: summary.total_cost }}
            />
          )
        }
      />
      <ReportSummaryCell
        label="Ventas registradas"
        value={formatNumber(summary.total_sales_count)}
        hint={notes === 0 ? "Sin notas de ajuste" : `${formatCount(notes, "nota", "notas")} de ajuste`}
      />
      <ReportSummaryCell
        label="Pedidos pendientes"
        value={formatNumber(orders)}
        valueClassName={orders > 0 ? "is-due" : undefined}
        hint={orders > 0 ? "Por cobrar" : "Ninguno por cobrar en esta lista"}
      />
      {canViewProfit && (
        <>
          <ReportSummaryCell
            label="Ganancia"
            value={formatCurrency(profit)}
            valueClassName={profit < 0 ? "is-bad" : "is-good"}
            hint="Ingresos menos costo"
          />
          <ReportSummaryCell label="Margen" value={`${margin} %`} hint="Ganancia sobre ingresos" />
        </>
      )}
    </SummarySurface>
  )
}
