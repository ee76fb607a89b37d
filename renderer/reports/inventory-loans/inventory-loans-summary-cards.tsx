/*
 * Draws the four headline figures of the inventory loans report from a summary that arrives
 * already computed. Nothing is added up here: the values are only formatted, with the margin shown
 * to one decimal. The component can't do without a summary, so whoever renders it has to wait
 * until one has been read.
 */
import { Coins, DollarSign, HandCoins, TrendingUp } from "lucide-react"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { InventoryLoansReportData } from "../../../common/reports/inventory-loans.ts"
import { StatCard } from "../../shell/kit/figures/summary.tsx"

export function InventoryLoansSummaryCards({ summary }: { summary: InventoryLoansReportData["summary"] }) {
  // The voided count only chooses the text under the first card: 0 gives "Sin anulados", while 3
  // goes to formatCount with both word forms.
  const { total_voided_count: voided } = summary
  return (
    <div className="grid grid-cols-2 gap-3 xl:grid-cols-4">
      <StatCard
        title="Préstamos Registrados"
        value={formatNumber(summary.total_loans_count)}
        description={voided > 0 ? formatCount(voided, "anulado", "anulados") : "Sin anulados"}
        icon={<HandCoins aria-hidden />}
      />
      <StatCard
        title="Valor Total Prestado"
        value={formatCurrency(summary.total_value)}
        description="Mercancía entregada (sin cobro)"
        icon={<DollarSign aria-hidden />}
      />
      <StatCard
        title="Costo Total"
        value={formatCurrency(summary.total_cost)}
        description="Costo de la mercancía prestada"
        icon={<Coins aria-hidden />}
      />
      <StatCard
        title="Ganancia"
        value={formatCurrency(summary.total_profit)}
        description={`Margen: ${formatNumber(summary.average_margin, 1)}%`}
        icon={<TrendingUp aria-hidden />}
      />
    </div>
  )
}
