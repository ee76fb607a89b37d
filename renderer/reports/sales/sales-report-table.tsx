/*
 * Lists tickets with their notes in the shared table, 25 tickets to a page. It picks the columns
 * for the user, gives each its sort value, and hands the table one function that sorts and groups
 * the rows.
 */
import { useMemo } from "react"
import type { SalesReportRow } from "../../../common/reports/sales-report.ts"
import { DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import type { Sorting } from "../../shell/kit/lists/sorting.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { salesReportColumns } from "./sales-report-columns.tsx"
import { groupWithNotes, isNoteRow, SORT_VALUES, sortSalesPreservingNotes } from "./sales-rows.ts"
import type { SalesReportFilterState } from "./use-sales-report.ts"

/** Tickets with their notes. */
const SALES_PAGE_SIZE = 25

/**
 * Sorting comes first and keeps the notes behind their ticket; grouping then makes each ticket and
 * its notes one unit, so a page never parts them and counts tickets, not lines.
 */
const arrange = (rows: readonly SalesReportRow[], sorting: Sorting) =>
  groupWithNotes(sortSalesPreservingNotes(rows, sorting))

export function SalesReportTable({
  tickets,
  filters,
  isLoading = false,
  onOpen,
}: {
  tickets: readonly SalesReportRow[]
  /** Those that they passed. */
  filters: SalesReportFilterState
  isLoading?: boolean
  /** Given the ticket's id, of a note too. */
  onOpen: (ticketId: number) => void
}) {
  const { dateFrom: from, dateTo: to } = filters
  const isEmployee = usePermissions().userType === "employee"
  // Depends on the two dates rather than on `filters`, so typing a search does not by itself
  // rebuild the columns.
  const columns = useMemo(() => {
    // Holds ids of tickets only, because a note can have the same number as a ticket. The row ids
    // below carry the type for that reason.
    const listed = new Set(tickets.filter((row) => !isNoteRow(row)).map(({ id }) => id))
    const isAlone = (row: SalesReportRow) => isNoteRow(row) && !listed.has(row.parentInvoiceId!)
    return salesReportColumns({ from, to }, isAlone)
      .filter(({ profitOnly }) => !profitOnly || !isEmployee)
      .map((column) => ({ ...column, sortBy: SORT_VALUES[column.id] }))
  }, [tickets, from, to, isEmployee])
  return (
    <DataTable
      columns={columns}
      rows={tickets}
      rowId={({ rowType, id }) => `${rowType} ${id}`}
      pageSize={SALES_PAGE_SIZE}
      hasTwoLines
      question={filters}
      arrange={arrange}
      isLoading={isLoading}
      empty={
        <ReportEmptyState
          title="No hay ventas en este periodo"
          hint="Prueba con otro rango de fechas o quita algún filtro."
        />
      }
      onOpen={({ id, parentInvoiceId }) => onOpen(parentInvoiceId ?? id)}
      rowClassName={lookOf}
    />
  )
}

/**
 * The first match wins: a note looks like a note whatever its other fields say, and a voided
 * ticket is not tinted as pending.
 */
function lookOf(row: SalesReportRow) {
  if (isNoteRow(row)) return "quiet text-sm not-hover:bg-muted/60"
  if (row.isDeleted) return "quiet"
  return row.isPending && "not-hover:bg-warning/5"
}
