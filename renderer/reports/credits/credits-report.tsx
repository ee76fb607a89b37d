/*
 * Puts the credit report screen together. One hook holds the filters and the reading; its rows
 * feed the summary cards, the table, the selection and the export, so these all speak of the same
 * credits. Changing a filter starts a new reading, and rows that drop out of it also drop out of
 * the selection. The table sends back selected ids and the ticket to open, which go to the bulk
 * actions and to the ticket viewer.
 */
import { Download } from "lucide-react"
import { formatRangeLabel } from "../../../common/formats/date-ranges.ts"
import { formatCount } from "../../../common/formats/numbers.ts"
import { OF_ORDER_DAY } from "../../../common/reports/sales-at-home.ts"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { CountPill } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { DateRangeField } from "../../shell/kit/fields/date-range-field.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { ExportFieldsModal } from "../../shell/kit/layers/export-fields-modal.tsx"
import { useRowSelection } from "../../shell/kit/lists/use-row-selection.ts"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { TicketViewer } from "../../tickets/ticket-viewer.tsx"
import { ReportContent } from "../report-reading.tsx"
import { useReportTicket } from "../ticket/report-ticket.tsx"
import { BulkActionsBar } from "./bulk-actions-bar.tsx"
import { CreditsReportSummaryCards } from "./credits-report-summary-cards.tsx"
import { CreditsReportTable } from "./credits-report-table.tsx"
import { useCreditsBulkActions } from "./use-credits-bulk-actions.ts"
import { CREDIT_STATUS_FILTERS, useCreditsReport } from "./use-credits-report.ts"
import { useExportCredits } from "./use-export-credits.ts"

export function CreditsReport() {
  // Both permissions are needed before the void button is offered; printing in bulk asks for
  // neither.
  const { canAccessPOS, canChargeOrders } = usePermissions()
  // The summary is undefined and the credits are an empty list until a reading has data, so an
  // empty list alone does not mean that there are no credits. The count pill therefore waits until
  // loading is over.
  const { filters, changeFilters, reading, credits, summary } = useCreditsReport()
  const { dateFrom, dateTo, search, status } = filters
  // The table calls the opener with a ticket id, and the viewer's props are spread on the dialog
  // at the end of the page. Both must come from the same call, or a click would open nothing.
  const { openTicket, viewer } = useReportTicket()
  // Takes the rows and the current filters together, because the subtitle of the export is written
  // from the filters. While the rows on screen still belong to earlier filters the export button
  // is disabled; otherwise a file could be titled "Pagados" and hold the pending ones.
  const exporting = useExportCredits(credits, filters)

  // Given the current rows, so that what is selected is always a part of them: the ids mark the
  // checkboxes and the rows themselves go to the bulk actions. Narrowing the filters can thus
  // shrink the selection, and nobody voids a sale that has left the list.
  const { ids, selected, select } = useRowSelection(credits)
  // Clearing is left to the bulk actions, which call it once something was voided.
  const bulk = useCreditsBulkActions(selected, () => select([]))

  // The date field is highlighted, and the note on the order's day shown, only when both dates are
  // set, since one alone does not filter. The bulk bar needs two selected rows, yet it also stays
  // while a run is busy, so that its progress remains visible if the selection shrinks meanwhile.
  return (
    <div className="grid grid-cols-1 gap-3">
      <ReportHeader
        title="Reporte de cartera"
        subtitle={`${formatRangeLabel({ from: dateFrom, to: dateTo }) || "Todas las fechas"} · ${
          CREDIT_STATUS_FILTERS.find(({ value }) => value === status)!.label
        }`}
        actions={
          <>
            <Button
              variant="outline"
              disabled={credits.length === 0 || reading.isOfOtherFilters}
              onClick={exporting.open}
            >
              <Download aria-hidden />
              Exportar
            </Button>
            <RefreshButton reads={["credits-report"]} />
          </>
        }
      />
      <div className="toolbar flex-wrap">
        <SegmentedControl
          ariaLabel="Estado de los créditos"
          options={CREDIT_STATUS_FILTERS}
          value={status}
          onChange={(chosen) => changeFilters({ status: chosen })}
        />
        <DateRangeField
          from={dateFrom}
          to={dateTo}
          highlighted={Boolean(dateFrom && dateTo)}
          onChange={(from, to) => changeFilters({ dateFrom: from, dateTo: to })}
          onClear={() => changeFilters({ dateFrom: "", dateTo: "" })}
        />
        <SearchField
          className="ml-auto"
          value={search}
          onChange={(text) => changeFilters({ search: text })}
          placeholder="Buscar cliente o nº de factura"
          ariaLabel="Buscar por cliente o número de factura"
        />
      </div>
      {(selected.length > 1 || bulk.isBusy) && (
        <BulkActionsBar
          count={selected.length}
          printButton={bulk.printButton}
          voidButton={canAccessPOS && canChargeOrders && bulk.voidButton}
        />
      )}
      <ReportContent what="el reporte de cartera" reading={reading}>
        <CreditsReportSummaryCards summary={summary} credits={credits} isLoading={reading.loading} />
        {dateFrom && dateTo && <p className="quiet text-xs">{OF_ORDER_DAY}</p>}
        <section aria-labelledby="credits-list">
          <div className="list-head mb-2">
            <h2 id="credits-list">Créditos</h2>
            {!reading.loading && <CountPill count={credits.length} singular="crédito" plural="créditos" />}
            {selected.length > 0 && (
              <span className="quiet text-sm">
                · {formatCount(selected.length, "seleccionado", "seleccionados")}
              </span>
            )}
          </div>
          <CreditsReportTable
            credits={credits}
            filters={filters}
            isLoading={reading.loading}
            selectedIds={ids}
            onSelect={select}
            onOpen={openTicket}
          />
        </section>
      </ReportContent>
      <TicketViewer {...viewer} />
      <ExportFieldsModal {...exporting.modal} />
    </div>
  )
}
