/*
 * Lists the loans in the shared DataTable, with a date column that shows as much of the date as
 * the filtered range needs. The filters give a range type, the range type picks a date pattern,
 * and the columns are built around it. Each column pairs a cell that draws the value with a sortBy
 * that returns it unformatted, so the order doesn't depend on the text on screen. Opening a row
 * hands only its id to the parent.
 */
import { Ban, CircleCheck } from "lucide-react"
import { useMemo } from "react"
import { type DateRangeType, dateRangeTypeOf } from "../../../common/formats/date-ranges.ts"
import { formatInBogota } from "../../../common/formats/date-time.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { InventoryLoanRow } from "../../../common/reports/inventory-loans.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import type { InventoryLoansFilters } from "./use-inventory-loans-report.ts"

/**
 * Each pattern adds just what the range leaves open: within one day the time is enough, across
 * years the year is needed as well. The Record type keeps a new range type from compiling until it
 * has a pattern here.
 */
const DATE_PATTERNS: Record<DateRangeType, string> = {
  "same-day": "hh:mm A",
  "multi-day": "DD-MM hh:mm A",
  "multi-year": "DD-MM-YYYY hh:mm A",
}

/**
 * A function and not a constant because the date cell needs the range type; the other columns are
 * the same for all ranges.
 */
const columnsFor = (rangeType: DateRangeType): DataColumn<InventoryLoanRow>[] => [
  {
    id: "createdBy",
    header: "Registrado por",
    // An empty name gets the dash too, not only a missing one. The dash is for display: sorting
    // gets the stored value.
    cell: ({ createdBy }) => <Cut as="div" className="max-w-44" text={createdBy || "—"} />,
    sortBy: ({ createdBy }) => createdBy,
  },
  {
    id: "customerName",
    header: "Cliente",
    width: "fill",
    className: "min-w-40",
    cell: ({ customerName }) => <Cut as="div" className="font-semibold" text={customerName} />,
    sortBy: ({ customerName }) => customerName,
  },
  {
    id: "ticketNumber",
    header: "Nº Ticket",
    width: "hug",
    cell: ({ ticketNumber }) => (
      <span className="flex items-center gap-2 font-mono">
        <Badge>PRE</Badge>
        {ticketNumber}
      </span>
    ),
    sortBy: ({ ticketNumber }) => ticketNumber,
  },
  {
    id: "total",
    header: "Total",
    align: "right",
    width: "hug",
    // A voided loan keeps its amount, struck through, so the row can still be recognised.
    cell: ({ total, isDeleted }) => (
      <span className={isDeleted ? "is-bad line-through" : undefined}>{formatCurrency(total)}</span>
    ),
    sortBy: ({ total }) => total,
  },
  {
    id: "profit",
    header: "Ganancia",
    align: "right",
    width: "hug",
    // A profit of exactly 0 counts as good; only a loss is marked.
    cell: ({ profit }) => <span className={profit < 0 ? "is-bad" : "is-good"}>{formatCurrency(profit)}</span>,
    sortBy: ({ profit }) => profit,
  },
  {
    id: "margin",
    header: "Margen",
    align: "right",
    width: "hug",
    // The margin is already a percentage and isn't multiplied: 12.5 reads as 12.5 followed by the
    // sign.
    cell: ({ margin }) => `${formatNumber(margin, 1)}%`,
    sortBy: ({ margin }) => margin,
  },
  {
    id: "isDeleted",
    header: "Estado",
    width: "hug",
    cell: ({ isDeleted }) =>
      isDeleted ? (
        <Badge tone="bad">
          <Ban aria-hidden />
          Anulado
        </Badge>
      ) : (
        <span className="quiet flex items-center gap-1.5 text-sm">
          <CircleCheck aria-hidden className="size-4" />
          Activo
        </span>
      ),
    // Active becomes 0 and voided 1, so an ascending order puts the active loans first.
    sortBy: ({ isDeleted }) => Number(isDeleted),
  },
  {
    id: "date",
    header: "Fecha",
    width: "hug",
    cell: ({ date }) => formatInBogota(date, DATE_PATTERNS[rangeType]),
    // Sorted by the instant, because the text starts with the day: "01-02" would come before
    // "15-01" although February is later.
    sortBy: ({ date }) => Date.parse(date),
  },
]

export function InventoryLoansTable({
  loans,
  filters,
  isLoading,
  onOpen,
}: {
  loans: readonly InventoryLoanRow[]
  /** Those that they passed. */
  filters: InventoryLoansFilters
  isLoading: boolean
  onOpen: (ticketId: number) => void
}) {
  // Taken from the filters and not from the loans found: a single loan in a range of several days
  // still shows its day.
  const dateRangeType = dateRangeTypeOf({ from: filters.dateFrom, to: filters.dateTo })
  const columns = useMemo(() => columnsFor(dateRangeType), [dateRangeType])
  return (
    <DataTable
      columns={columns}
      rows={loans}
      rowId={({ id }) => id}
      question={filters}
      isLoading={isLoading}
      empty={
        <ReportEmptyState
          title="Sin préstamos"
          hint="No se registraron préstamos de mercancía con los filtros aplicados."
        />
      }
      onOpen={({ id }) => onOpen(id)}
    />
  )
}
