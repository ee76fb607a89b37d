/*
 * Shows the sales of the report as one table row per month. The grouping and the sums come from
 * buildMonthlyGroups; what is decided here is which columns the user sees and what stands in while
 * there is nothing to show.
 */
import { useMemo } from "react"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { SalesReportRow } from "../../../common/reports/sales-report.ts"
import { ReportEmptyState, ReportSkeletonRows } from "../../shell/kit/lists/report-rows.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { buildMonthlyGroups } from "./monthly-groups.ts"

export function MonthlySalesGroupTable({
  tickets,
  includeOrders,
  isLoading,
}: {
  /**
   * Expects the notes in the same list as the sales: the grouping looks them up there, and leaving
   * them out beforehand would change totals and profits.
   */
  tickets: readonly SalesReportRow[]
  includeOrders: boolean
  isLoading: boolean
}) {
  // Governs the header, the skeleton and the body together. They must agree on the number of
  // columns, 4 with profit and margin or 2 without, or the cells would no longer line up.
  const seesProfit = usePermissions().userType !== "employee"
  // Grouping goes through all the rows, so it is repeated only when the rows or the choice about
  // orders change.
  const groups = useMemo(() => buildMonthlyGroups(tickets, includeOrders), [tickets, includeOrders])
  // While loading, an empty result isn't final yet, so the table stays with its skeleton rows.
  // This return has to remain below the hooks, which must run on each render.
  if (groups.length === 0 && !isLoading)
    return <ReportEmptyState title="Sin ventas para agrupar" hint="No hay ventas en el rango seleccionado." />
  return (
    <div className="data-table">
      <div className="table-scroll">
        <table className="grid-table" aria-busy={isLoading}>
          <thead>
            <tr>
              <th scope="col">Mes</th>
              <th scope="col" className="r">
                Total
              </th>
              {seesProfit && (
                <>
                  <th scope="col" className="r">
                    Ganancia
                  </th>
                  <th scope="col" className="r">
                    Margen
                  </th>
                </>
              )}
            </tr>
          </thead>
          <tbody>
            {isLoading && <ReportSkeletonRows columns={seesProfit ? 4 : 2} rows={3} hasTwoLines />}
            {groups.map(({ key, label, rangeLabel, total, profit, margin, count }) => (
              <tr key={key}>
                <td className="h-14">
                  <b className="font-semibold">{label}</b>
                  <div className="quiet text-xs">
                    {rangeLabel} · {formatCount(count, "venta", "ventas")}
                  </div>
                </td>
                <td className="r font-semibold">{formatCurrency(total)}</td>
                {seesProfit && (
                  <>
                    <td className={profit < 0 ? "r is-bad" : "r is-good"}>{formatCurrency(profit)}</td>
                    <td className="r quiet">{formatNumber(margin, 1)}%</td>
                  </>
                )}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </div>
  )
}
