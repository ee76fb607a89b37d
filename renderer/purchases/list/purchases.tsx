/*
 * Puts together the purchases page: header, toolbar, bulk bar, summary, table and the dialogs they
 * open. `usePurchasesReport` holds the filters and the view and supplies the rows and their
 * totals, which the toolbar changes and the cards and table show. The page itself keeps the row
 * selection and which dialog is open and for what. Dialogs stand outside the `Loaded` block, so
 * they don't depend on what it shows while the list is read or has failed.
 */
import { Download, ShoppingBag } from "lucide-react"
import { useState } from "react"
import { formatCount } from "../../../common/formats/numbers.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { useFormStore } from "../../shell/forms/form-store.ts"
import { dimmedWhile, Loaded } from "../../shell/forms/loaded.tsx"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { CountPill } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { DateRangeField } from "../../shell/kit/fields/date-range-field.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { useRowSelection } from "../../shell/kit/lists/use-row-selection.ts"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { BulkPurchasePaymentModal } from "../bulk-payments/bulk-purchase-payment-modal.tsx"
import { getPurchases } from "../purchase-service.ts"
import { ExportPurchasesDialog } from "../report/export-purchases-dialog.tsx"
import { PaymentSettlementModal } from "../settlements/payment-settlement-modal.tsx"
import { PurchaseTicketViewer } from "../viewer/purchase-ticket-viewer.tsx"
import { PurchasePaymentsHistoryModal } from "./payments-history-modal.tsx"
import { purchasesSubtitle, VIEW_OPTIONS } from "./purchase-list.ts"
import { PurchasesBulkBar } from "./purchases-bulk-bar.tsx"
import { PurchasesSummaryCards } from "./purchases-summary-cards.tsx"
import { PurchasesTable } from "./purchases-table.tsx"
import { type PurchasesReport, usePurchasesReport } from "./use-purchases-report.ts"

/** What was bought from suppliers and is still owed to them. */
export function Purchases() {
  const report = usePurchasesReport()
  // `isLoading` is the first read, when there are no rows yet and skeletons are shown.
  // `isFetching` is also true when known rows are read again, and then they stay visible but
  // dimmed.
  const { purchases, isLoading, isFetching } = report
  // Filtering only removes rows, so equal lengths mean that nothing was hidden: 12 rows out of a
  // reply of 40 is false. Before a reply arrives it compares 0 with undefined, which is false as
  // well, so the cards claim nothing about the whole debt.
  const isWhole = purchases.length === report.query.data?.length
  const { ids, selected, select } = useRowSelection(purchases)
  // Keeps the id and not the row, and undefined closes the viewer. `withPayment` is set when the
  // row menu asks to pay, which takes the viewer straight to its payment form.
  const [opened, setOpened] = useState<{ id: number; withPayment: boolean }>()
  // Holds the rows as they were when export was chosen, so later changes to filters or selection
  // don't alter an open dialog. `isSelection` tells the bulk bar's export, which includes
  // accounts, from the header's export of everything.
  const [exported, setExported] = useState<{ purchases: readonly PurchaseView[]; isSelection: boolean }>()
  const history = useFormStore<unknown, number>()
  // Carries no rows: the settlement dialog is given the current `selected`, so its amounts follow
  // the purchases when they are read again.
  const settling = useFormStore()
  // Is opened with the rows selected at that moment, while the dialog also gets the current list
  // as `listed`. Once paid, the selection is cleared.
  const paying = useFormStore<unknown, readonly PurchaseView[]>()

  // The bulk bar needs at least two selected purchases, as a single one can be paid from its row
  // menu. Clearing the selection passes an empty list, which also takes the bar away.
  return (
    <div className="grid grid-cols-1 gap-3">
      <Header report={report} onExport={(all) => setExported({ purchases: all, isSelection: false })} />
      <Toolbar report={report} />
      {ids.length > 1 && (
        <PurchasesBulkBar
          purchases={selected}
          onExport={() => setExported({ purchases: selected, isSelection: true })}
          onSettle={() => settling.openCreate()}
          onPay={() => paying.openFor(selected)}
          onClear={() => select([])}
        />
      )}
      <Loaded query={report.query} what="la lista de compras" tellsStale>
        <div
          aria-busy={isFetching}
          className={joinClasses("grid grid-cols-1 gap-3", dimmedWhile(isFetching && !isLoading))}
        >
          <PurchasesSummaryCards
            summary={report.summary}
            isLoading={isLoading}
            hasAllOwed={isWhole}
            hasAll={isWhole && report.view === "ALL"}
          />
          <section aria-labelledby="purchases-list">
            <div className="list-head mb-2 min-h-7">
              <h2 id="purchases-list">Listado</h2>
              {!isLoading && <CountPill count={purchases.length} singular="compra" plural="compras" />}
              {ids.length > 0 && (
                <span className="quiet text-sm">
                  · {formatCount(ids.length, "seleccionada", "seleccionadas")}
                </span>
              )}
            </div>
            <PurchasesTable
              purchases={purchases}
              isLoading={isLoading}
              question={[report.filters, report.view]}
              isNarrowed={report.isNarrowed}
              selectedIds={ids}
              onSelect={select}
              onOpen={({ id }, withPayment = false) => setOpened({ id, withPayment })}
              onShowPayments={({ id }) => history.openFor(id)}
            />
          </section>
        </div>
      </Loaded>
      <PurchaseTicketViewer
        purchaseId={opened?.id}
        autoOpenPayment={opened?.withPayment}
        onClose={() => setOpened(undefined)}
      />
      <PurchasePaymentsHistoryModal store={history} />
      {exported && (
        <ExportPurchasesDialog
          purchases={exported.purchases}
          includesAccounts={exported.isSelection}
          onClose={() => setExported(undefined)}
        />
      )}
      <PaymentSettlementModal store={settling} purchases={selected} />
      <BulkPurchasePaymentModal store={paying} listed={purchases} onPaid={() => select([])} />
    </div>
  )
}

function Header({
  report: { filters, view },
  onExport,
}: {
  report: PurchasesReport
  /** Given every purchase, whatever the page shows. */
  onExport: (purchases: readonly PurchaseView[]) => void
}) {
  // The button shows as busy while the full list is being read, which may take a moment.
  const [isReadingAll, run] = useRunning()
  // Asks the service for all purchases instead of using the rows on the page, which the search,
  // the days or the view may have cut down. The dialog opens only after the read succeeds; a
  // failure is caught here and shown as an alert, so the page stays as it was.
  const readAll = async () => {
    try {
      onExport(await getPurchases({ showAll: true }))
    } catch (failure) {
      void alertFailure(failure, "No se pudo cargar el listado")
    }
  }
  return (
    <ReportHeader
      title="Compras"
      subtitle={purchasesSubtitle(filters, view)}
      actions={
        <>
          <Button variant="outline" busy={isReadingAll} onClick={() => run(readAll)}>
            <Download aria-hidden />
            Exportar
          </Button>
          <RefreshButton reads={["purchases"]} />
          <Button onClick={() => bridge().purchase.openWindow()}>
            <ShoppingBag aria-hidden />
            Comprar
          </Button>
        </>
      }
    />
  )
}

/**
 * Each field sends just the filters it changes and the rest are kept, so picking days doesn't lose
 * the search. Emptying the search also resets the view used while searching to "ALL", while the
 * view chosen for the plain list is remembered.
 */
function Toolbar({ report: { filters, changeFilters, view, setView } }: { report: PurchasesReport }) {
  // Outside cloud mode "Vencidas" is left out of the options, in keeping with the table and the
  // cards, which show no due dates there either.
  const hasTerms = useIsCloudMode()
  return (
    <div className="toolbar flex-wrap">
      <SegmentedControl
        ariaLabel="Compras a mostrar"
        options={VIEW_OPTIONS.filter(({ value }) => hasTerms || value !== "OVERDUE")}
        value={view}
        onChange={setView}
      />
      <DateRangeField
        from={filters.dateFrom}
        to={filters.dateTo}
        highlighted={Boolean(filters.dateFrom || filters.dateTo)}
        onChange={(dateFrom, dateTo) => changeFilters({ dateFrom, dateTo })}
        onClear={() => changeFilters({ dateFrom: "", dateTo: "" })}
      />
      <SearchField
        className="ml-auto w-[400px] max-w-full"
        value={filters.search}
        onChange={(search) => changeFilters({ search })}
        placeholder="Buscar proveedor, nº de compra o quién registró"
        ariaLabel="Buscar por proveedor, número de compra o quién la registró"
      />
    </div>
  )
}
