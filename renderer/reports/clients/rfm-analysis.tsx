/*
 * Shows the customers' report for a chosen period, with a summary, a paged table and a way to
 * greet each customer. Only the period leads to a new read of the customers; sorting, search,
 * filters, segment and page work on the rows already in memory, in a chain where each step takes
 * the result of the one before. The day's tickets and the greeting dialog are open just while
 * their state here holds a value, and closing them clears it.
 */
import { useEffect, useMemo, useState } from "react"
import type { DayText } from "../../../common/business-day.ts"
import { type DateRange, formatRangeLabel } from "../../../common/formats/date-ranges.ts"
import { formatCount } from "../../../common/formats/numbers.ts"
import type { CustomerRfmRow } from "../../../common/reports/customer-rfm.ts"
import { OF_ORDER_DAY } from "../../../common/reports/sales-at-home.ts"
import { useBusinessToday } from "../../shell/business-clock.ts"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { CountPill } from "../../shell/kit/badge.tsx"
import { DateRangeField } from "../../shell/kit/fields/date-range-field.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { SummarySkeleton } from "../../shell/kit/figures/summary.tsx"
import { paginate } from "../../shell/kit/lists/pagination.ts"
import { ReportPagination } from "../../shell/kit/lists/report-pagination.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import type { Sorting } from "../../shell/kit/lists/sorting.ts"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { ReportContent } from "../report-reading.tsx"
import { ReportTicket, useReportTicket } from "../ticket/report-ticket.tsx"
import { DayTicketsModal } from "./day-tickets-modal.tsx"
import { FilterBar } from "./filter-bar.tsx"
import { FollowUpButton } from "./follow-up/follow-up-button.tsx"
import { FollowUpDialog, type FollowUpTarget } from "./follow-up/follow-up-dialog.tsx"
import { followUpButtonState } from "./follow-up/follow-up-rules.ts"
import { useFollowUpCapability, useLastFollowUps } from "./follow-up/follow-up-service.ts"
import { type RfmSegment, SEGMENT_FILTERS, segmentOf, sortCustomers, summarize } from "./rfm-customers.ts"
import { filterCustomers, NO_ADVANCED_FILTERS, type RfmFilters } from "./rfm-filters.ts"
import { detectRfmPreset, RFM_PRESETS, resolveRfmPreset } from "./rfm-presets.ts"
import { useCustomersRFM } from "./rfm-queries.ts"
import { RFMSummary } from "./rfm-summary.tsx"
import { RFMTable } from "./rfm-table.tsx"

const PAGE_SIZE = 25
/**
 * One constant array, because a new one on each render would make the memos below run again while
 * there is no data.
 */
const NOBODY: CustomerRfmRow[] = []

/**
 * The customer and day that were clicked in the table, spread as they are into the tickets modal.
 */
interface SelectedDay {
  customerId: number
  customerName: string
  date: DayText
}

/** How recently, how often and for how much each customer bought. */
export function RFMAnalysis() {
  // Shows or hides profit in the summary and the table; the rows themselves stay the same.
  const { canViewProfit } = usePermissions()
  const period = useRfmPeriod()
  const reading = useCustomersRFM(period.asked)
  // While `isOfOtherFilters` holds, the header leaves out its count of customers and the selection
  // isn't trimmed, as the rows on hand don't belong to the period asked for.
  const { data, loading, isOfOtherFilters } = reading
  // The search text and the advanced filters share one object, so whoever changes one part has to
  // carry the rest along, as the search field does.
  const [filters, setFilters] = useState<RfmFilters>({ search: "", ...NO_ADVANCED_FILTERS })
  const [segment, setSegment] = useState<RfmSegment | "all">("all")
  const [sorting, setSorting] = useState<Sorting>([])
  const [pageIndex, setPageIndex] = useState(0)
  const [selectedDay, setSelectedDay] = useState<SelectedDay>()
  const { openTicket, viewer } = useReportTicket()
  // Checked once for the whole table; each row adds only its own phone when its button state is
  // worked out.
  const followUp = useFollowUpCapability()
  // Waits for the permission, so a user who may not greet asks for nothing.
  const lastFollowUps = useLastFollowUps(followUp.visible)
  const [greeted, setGreeted] = useState<FollowUpTarget>()

  // Sorted before they are filtered, so that a key in the search only compares texts.
  const customers = data?.customers ?? NOBODY
  const sorted = useMemo(() => sortCustomers(customers, sorting), [customers, sorting])
  const filtered = useMemo(() => filterCustomers(sorted, filters), [sorted, filters])
  // Taken before the segment is applied: choosing a segment changes the rows and the count beside
  // them, but not the summary.
  const summary = useMemo(() => summarize(filtered), [filtered])
  const rows = useMemo(
    () => (segment === "all" ? filtered : filtered.filter((customer) => segmentOf(customer) === segment)),
    [filtered, segment],
  )
  // The index counts from zero. The result gives the table its rows and is spread whole into the
  // pagination below it.
  const page = paginate(rows, pageIndex, PAGE_SIZE)

  // Returns to the first page whenever the list changes, since a later page may not exist in a
  // shorter one. The filters are compared by identity, so even an equal copy would reset the page.
  useEffect(() => setPageIndex(0), [period.asked, filters, segment, sorting])
  useEffect(() => {
    // Trimming against the customers of the earlier period could drop someone who did buy in the
    // new one.
    if (!data || isOfOtherFilters) return
    const present = new Set(data.customers.map(({ customerId }) => customerId))
    setFilters((current) => {
      // Drops selected customers who are absent from the new period: with 4 and 9 selected and
      // only 4 and 7 present, 4 is left.
      const selectedCustomerIds = current.selectedCustomerIds.filter((id) => present.has(id))
      const isWhole = selectedCustomerIds.length === current.selectedCustomerIds.length
      // Handing back the same object when nobody was dropped avoids another filtering and a jump
      // to the first page.
      return isWhole ? current : { ...current, selectedCustomerIds }
    })
  }, [data, isOfOtherFilters])

  return (
    <div className="grid grid-cols-1 gap-4">
      <ReportHeader
        title="Clientes"
        subtitle={
          formatRangeLabel(period.asked) +
          (data && !isOfOtherFilters
            ? ` · ${formatCount(customers.length, "cliente", "clientes")} con compras`
            : "")
        }
        actions={<RefreshButton reads={["reports"]} />}
      />
      <div className="toolbar flex-wrap">
        <SegmentedControl
          ariaLabel="Periodo analizado"
          // "Personalizado" tells that the dates beside it were chosen by hand; a click could choose none.
          options={period.preset ? RFM_PRESETS.filter(({ value }) => value !== "custom") : RFM_PRESETS}
          value={period.preset ?? "custom"}
          onChange={(preset) => preset !== "custom" && period.choose(resolveRfmPreset(preset, period.today))}
        />
        <DateRangeField
          {...period.shown}
          highlighted={!period.preset}
          onChange={(from, to) => period.choose({ from, to })}
        />
        <SearchField
          className="ml-auto min-w-44 flex-1"
          value={filters.search}
          onChange={(search) => setFilters({ ...filters, search })}
          placeholder="Nombre, documento o teléfono"
          ariaLabel="Buscar cliente por nombre, documento o teléfono"
        />
        <FilterBar filters={filters} onChange={setFilters} customers={customers} />
      </div>
      <ReportContent what="el informe de clientes" reading={reading}>
        {loading ? <SummarySkeleton /> : <RFMSummary summary={summary} showProfit={canViewProfit} />}
        <p className="quiet text-xs">{OF_ORDER_DAY}</p>
        <div className="list-head">
          <h2>Tus clientes</h2>
          <SegmentedControl
            className="ml-auto"
            ariaLabel="Segmento de clientes"
            options={SEGMENT_FILTERS}
            value={segment}
            onChange={setSegment}
            size="sm"
          />
          {!loading && <CountPill count={rows.length} singular="cliente" plural="clientes" />}
        </div>
        {!loading && rows.length === 0 ? (
          <NoCustomers isFiltered={customers.length > 0} />
        ) : (
          <div>
            <RFMTable
              customers={page.rows}
              endsToday={data?.referenceDate === period.today}
              isLoading={loading}
              sorting={sorting}
              onSortingChange={setSorting}
              showProfit={canViewProfit}
              onDateClick={(customerId, customerName, date) =>
                setSelectedDay({ customerId, customerName, date })
              }
              renderFollowUp={
                followUp.visible
                  ? (customer) => (
                      <FollowUpButton
                        state={followUpButtonState(followUp, customer)}
                        lastAt={lastFollowUps.get(customer.customerId)}
                        onClick={() => setGreeted(customer)}
                      />
                    )
                  : undefined
              }
            />
            <ReportPagination {...page} onPageChange={setPageIndex} />
          </div>
        )}
      </ReportContent>
      {selectedDay && (
        <DayTicketsModal
          {...selectedDay}
          open
          onClose={() => setSelectedDay(undefined)}
          onTicketSelect={(id) => {
            // The day's list is closed first, so that the ticket doesn't open on top of it.
            setSelectedDay(undefined)
            openTicket(id)
          }}
        />
      )}
      <ReportTicket {...viewer} />
      {greeted && <FollowUpDialog target={greeted} onClose={() => setGreeted(undefined)} />}
    </div>
  )
}

/**
 * Filtered means that the period has customers but none match, so the hint points to the filters;
 * otherwise it points to a longer period.
 */
const NoCustomers = ({ isFiltered }: { isFiltered: boolean }) =>
  isFiltered ? (
    <ReportEmptyState
      title="Ningún cliente coincide"
      hint="Cambia el segmento, la búsqueda o los filtros para ver más clientes."
    />
  ) : (
    <ReportEmptyState
      title="Sin compras de clientes"
      hint="No hay ventas con cliente asignado en este rango. Prueba con un periodo más largo."
    />
  )

/** The range in the fields, and the one that is read: between two dates typed in turn, the first may lie last. */
function useRfmPeriod() {
  const today = useBusinessToday()
  // Resolved on the first render only: if the business day changes while the report is open, the
  // range stays as it was.
  const [shown, setShown] = useState(() => resolveRfmPreset("90d", today))
  const [asked, setAsked] = useState(shown)

  const choose = ({ from, to }: DateRange) => {
    // A range with one end missing is ignored, and both the fields and the report keep the last
    // one.
    if (!from || !to) return
    // An end after today is brought back to it: if today is the 10th, the 31st of the same month
    // becomes the 10th.
    const range = { from, to: to > today ? today : to }
    setShown(range)
    // From the 20th to the 10th shows in the fields but isn't read; the report keeps its last
    // valid range until the other date is corrected. A start after today ends up here too, because
    // the end was capped.
    if (range.from <= range.to) setAsked(range)
  }
  // The preset is worked out from the shown dates instead of being stored, so dates typed by hand
  // that match a preset select it, and others count as custom.
  return { today, shown, asked, choose, preset: detectRfmPreset(shown, today) }
}
