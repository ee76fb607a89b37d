/*
 * Shows the goods lent to others, with a search, a range of dates and a switch for voided loans.
 * One hook holds the filters and supplies the loans, their summary and the state of the reading;
 * each control shows its value from there and sends back only the part it changes. The report
 * content and the table share that reading, and a loan chosen in the table opens in the ticket
 * viewer at the end.
 */
import { Eye, EyeOff } from "lucide-react"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { DateRangeField } from "../../shell/kit/fields/date-range-field.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { TicketViewer } from "../../tickets/ticket-viewer.tsx"
import { CloudOnly } from "../cloud-only.tsx"
import { ReportContent } from "../report-reading.tsx"
import { useReportTicket } from "../ticket/report-ticket.tsx"
import { InventoryLoansSummaryCards } from "./inventory-loans-summary-cards.tsx"
import { InventoryLoansTable } from "./inventory-loans-table.tsx"
import { useInventoryLoansReport } from "./use-inventory-loans-report.ts"

/**
 * The hooks sit in the inner component, so they run only once `CloudOnly` renders its children.
 * Called here, they would run regardless of the mode.
 */
export const InventoryLoansReport = () => (
  <CloudOnly>
    <InventoryLoans />
  </CloudOnly>
)

function InventoryLoans() {
  const { filters, changeFilters, reading, loans, summary } = useInventoryLoansReport()
  const { dateFrom, dateTo, search, showDeleted } = filters
  // Both come from the same call and belong together: the table calls `openTicket`, and `viewer`
  // holds the props with which the ticket then appears.
  const { openTicket, viewer } = useReportTicket("préstamo")
  // The two dates go into a single change, so the report never sees a new start with an old end.
  // The summary cards are left out while there is no summary, but the table is still rendered and
  // told whether the reading is under way.
  return (
    <div className="grid grid-cols-1 gap-3">
      <ReportHeader
        title="Préstamo de Inventario"
        subtitle="Mercancía prestada a terceros (no cuenta como venta)"
        actions={<RefreshButton reads={["inventory-loans"]} />}
      />
      <div className="toolbar flex-wrap">
        <SearchField
          value={search}
          onChange={(text) => changeFilters({ search: text })}
          placeholder="Buscar por cliente o nº de ticket..."
        />
        <DateRangeField
          from={dateFrom}
          to={dateTo}
          onChange={(from, to) => changeFilters({ dateFrom: from, dateTo: to })}
        />
        <Button
          variant={showDeleted ? "default" : "outline"}
          className="ml-auto"
          aria-pressed={showDeleted}
          title="Incluir los préstamos anulados"
          onClick={() => changeFilters({ showDeleted: !showDeleted })}
        >
          {showDeleted ? <Eye aria-hidden /> : <EyeOff aria-hidden />}
          Anulados
        </Button>
      </div>
      <ReportContent what="el reporte de préstamos" reading={reading}>
        {summary && <InventoryLoansSummaryCards summary={summary} />}
        <InventoryLoansTable
          loans={loans}
          filters={filters}
          isLoading={reading.loading}
          onOpen={openTicket}
        />
      </ReportContent>
      <TicketViewer {...viewer} />
    </div>
  )
}
