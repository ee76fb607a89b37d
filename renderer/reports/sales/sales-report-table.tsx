import { useMemo, useState } from "react"
import type { DateRange } from "../../../common/formats/date-ranges.ts"
import type { SalesReportRow } from "../../../common/reports/sales-report.ts"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { ReportPagination } from "../../shell/kit/lists/report-pagination.tsx"
import { activateOnKey, ReportEmptyState, ReportSkeletonRows } from "../../shell/kit/lists/report-rows.tsx"
import { SortHeader } from "../../shell/kit/lists/sort-header.tsx"
import type { Sorting } from "../../shell/kit/lists/sorting.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { SALES_REPORT_COLUMNS } from "./sales-report-columns.tsx"
import { groupWithNotes, isNoteRow, paginateSales, sortSalesPreservingNotes } from "./sales-rows.ts"

/** Tickets with their notes. */
const SALES_PAGE_SIZE = 25

export function SalesReportTable({
  tickets,
  range,
  isLoading = false,
  onOpen,
}: {
  tickets: readonly SalesReportRow[]
  /** The days that it is of. */
  range: DateRange
  isLoading?: boolean
  /** Given the ticket's id, of a note too. */
  onOpen: (ticketId: number) => void
}) {
  const isEmployee = usePermissions().userType === "employee"
  const columns = SALES_REPORT_COLUMNS.filter(({ profitOnly }) => !profitOnly || !isEmployee)
  const [sorting, setSorting] = useState<Sorting>([])
  const [paging, setPaging] = useState({ index: 0, tickets, sorting })
  if (paging.tickets !== tickets || paging.sorting !== sorting) setPaging({ index: 0, tickets, sorting })
  const groups = useMemo(() => groupWithNotes(sortSalesPreservingNotes(tickets, sorting)), [tickets, sorting])
  const { rows, ...page } = paginateSales(groups, paging.index, SALES_PAGE_SIZE)
  const listed = new Set(rows.filter((row) => !isNoteRow(row)).map(({ id }) => id))

  return (
    <div className="data-table">
      <div className="scroll">
        <table className="grid-table" aria-busy={isLoading}>
          <thead>
            <tr>
              {columns.map(({ id, header, align, className }) => (
                <SortHeader
                  key={id}
                  id={id}
                  label={header}
                  sorting={sorting}
                  onSortingChange={setSorting}
                  align={align}
                  className={className}
                />
              ))}
            </tr>
          </thead>
          <tbody>
            {isLoading && rows.length === 0 && <ReportSkeletonRows columns={columns.length} wideColumn={1} />}
            {rows.map((row) => {
              const open = () => onOpen(row.parentInvoiceId ?? row.id)
              const isAlone = isNoteRow(row) && !listed.has(row.parentInvoiceId!)
              return (
                <tr
                  key={`${row.rowType} ${row.id}`}
                  tabIndex={0}
                  className={joinClasses("cursor-pointer", lookOf(row))}
                  // Somebody marking a number to copy it is not asking for the ticket.
                  onClick={() => getSelection()?.toString() || open()}
                  onKeyDown={(event) => activateOnKey(event, open)}
                >
                  {columns.map(({ id, align, className, cell }) => (
                    <td key={id} className={joinClasses(align && "r", className)}>
                      {cell(row, { range, isAlone })}
                    </td>
                  ))}
                </tr>
              )
            })}
          </tbody>
        </table>
      </div>
      {!isLoading && rows.length === 0 && (
        <ReportEmptyState
          title="No hay ventas en este periodo"
          hint="Prueba con otro rango de fechas o quita algún filtro."
        />
      )}
      <ReportPagination {...page} onPageChange={(index) => setPaging({ ...paging, index })} />
    </div>
  )
}

function lookOf(row: SalesReportRow) {
  if (isNoteRow(row)) return "quiet text-sm not-hover:bg-muted/60"
  if (row.isDeleted) return "quiet"
  return row.isPending && "not-hover:bg-warning/5"
}
