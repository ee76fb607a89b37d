/*
 * Draws the sales report page and holds the little state that belongs to the page itself. Filters,
 * rows, totals and loading state come from useSalesReport. The toolbar and the filter panel send
 * partial changes back through changeFilters, and the cards and tables below are drawn from what
 * that hook then returns. The detail and monthly views share the same tickets, so switching
 * between them changes no filter. The ticket viewer and the statement dialog sit outside the
 * report content, so neither depends on the chosen view or on both dates being set.
 */
import { FileDown } from "lucide-react"
import { useState } from "react"
import { formatRangeLabel } from "../../../common/formats/date-ranges.ts"
import { formatCount } from "../../../common/formats/numbers.ts"
import { BY_ORDER_DAY } from "../../../common/reports/sales-at-home.ts"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { CountPill } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { type PermissionFlags, usePermissions } from "../../shell/profile/permissions.ts"
import { ReportContent } from "../report-reading.tsx"
import { ReportTicket, useReportTicket } from "../ticket/report-ticket.tsx"
import { MonthlySalesGroupTable } from "./monthly-sales-group-table.tsx"
import { SalesReportFilters } from "./sales-report-filters.tsx"
import { SalesReportSummaryCards } from "./sales-report-summary-cards.tsx"
import { SalesReportTable } from "./sales-report-table.tsx"
import { SalesReportToolbar } from "./sales-report-toolbar.tsx"
import { isNoteRow } from "./sales-rows.ts"
import { SalesStatementDialog } from "./statement/sales-statement-dialog.tsx"
import { useSalesReport } from "./use-sales-report.ts"

/**
 * "as const" keeps the values as the literals "detail" and "month" instead of plain strings, which
 * matches the union that the view state accepts. A new view needs an entry here, a wider state
 * type and a branch in the two places that test for "month".
 */
const VIEWS = [
  { value: "detail", label: "Detalle" },
  { value: "month", label: "Por mes" },
] as const

/**
 * Either flag is enough. It takes the flags as an argument instead of calling the hook, so it can
 * also be used outside a render.
 */
export const canExportSalesStatement = ({ isAdmin, canAccessSettings }: PermissionFlags) =>
  isAdmin || canAccessSettings

export function SalesReport() {
  const permissions = usePermissions()
  const report = useSalesReport()
  // changeFilters takes only the fields that change: both dates together from the range picker, or
  // the search text alone.
  const { filters, tickets, summary, reading, changeFilters } = report
  const { loading } = reading
  // openTicket goes to the detail table only, since the monthly table gets no handler for opening
  // rows. viewer holds the props of the ReportTicket at the end of the page.
  const { openTicket, viewer } = useReportTicket()
  const [view, setView] = useState<"detail" | "month">("detail")
  // The dialog is mounted only while this is true, so closing it throws its month selection away.
  // It is given no filters: the months offered there have nothing to do with the range chosen
  // here.
  const [isStatementOpen, setStatementOpen] = useState(false)
  // Undefined until there is a summary. The subtitle tests for undefined and not for truthiness,
  // so a range with 0 sales still shows its count.
  const salesCount = summary?.total_sales_count
  const range = { from: filters.dateFrom, to: filters.dateTo }

  // The subtitle leaves the count out while the figures belong to other filters, because the range
  // label beside it already follows the new ones. The pill counts tickets without their notes: 3
  // tickets with 2 notes between them read as 3 records. Without both dates, an empty state takes
  // the place of the cards and tables, while the toolbar stays so that the dates can be filled in.
  return (
    <div className="grid grid-cols-1 gap-3">
      <ReportHeader
        title="Reporte de ventas"
        subtitle={[
          formatRangeLabel(range),
          salesCount !== undefined && !reading.isOfOtherFilters && formatCount(salesCount, "venta", "ventas"),
        ]
          .filter(Boolean)
          .join(" · ")}
        actions={
          <>
            {canExportSalesStatement(permissions) && (
              <Button
                variant="outline"
                title="Descargar el extracto de ventas de uno o varios meses"
                onClick={() => setStatementOpen(true)}
              >
                <FileDown aria-hidden />
                Descargar extracto
              </Button>
            )}
            <RefreshButton reads={["sales-report"]} />
          </>
        }
      />
      <SalesReportToolbar
        dateFrom={filters.dateFrom}
        dateTo={filters.dateTo}
        search={filters.search}
        onDateRangeChange={(dateFrom, dateTo) => changeFilters({ dateFrom, dateTo })}
        onSearchChange={(search) => changeFilters({ search })}
        filters={
          <SalesReportFilters
            filters={filters}
            activeFilterCount={report.activeFilterCount}
            onChange={changeFilters}
            onReset={report.resetFilters}
          />
        }
      />
      {report.lacksDate ? (
        <ReportEmptyState title="Elige las dos fechas" hint="El reporte va de un día a otro." />
      ) : (
        <ReportContent what="el reporte de ventas" reading={reading}>
          <SalesReportSummaryCards summary={summary} isLoading={loading} />
          <p className="quiet text-xs">{BY_ORDER_DAY}</p>
          <section aria-labelledby="sales-detail">
            <div className="list-head mb-2">
              <h2 id="sales-detail">{view === "month" ? "Ventas por mes" : "Detalle de ventas"}</h2>
              {!loading && (
                <CountPill
                  count={tickets.filter((row) => !isNoteRow(row)).length}
                  singular="registro"
                  plural="registros"
                />
              )}
              <SegmentedControl
                className="ml-auto"
                ariaLabel="Vista del detalle"
                options={VIEWS}
                value={view}
                onChange={setView}
              />
            </div>
            {view === "month" ? (
              <MonthlySalesGroupTable
                tickets={tickets}
                includeOrders={summary?.include_orders_in_reports ?? false}
                isLoading={loading}
              />
            ) : (
              <SalesReportTable tickets={tickets} filters={filters} isLoading={loading} onOpen={openTicket} />
            )}
          </section>
        </ReportContent>
      )}
      <ReportTicket {...viewer} />
      {isStatementOpen && <SalesStatementDialog onClose={() => setStatementOpen(false)} />}
    </div>
  )
}
