/*
 * Lays out the credits as a paged list of 25 rows, with sorting, selection and a click that opens
 * the ticket. The columns are built for one business day, because the due date cell tells its
 * state relative to today. That same day decides which rows are tinted as overdue, so cell and row
 * agree. Selection and opening are handed back to the parent as ids; the table keeps neither.
 */
import { useMemo } from "react"
import type { DayText } from "../../../common/business-day.ts"
import { formatDayText, formatInBogota } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { CreditsReportRow } from "../../../common/reports/credits-report.ts"
import { useBusinessToday } from "../../shell/business-clock.ts"
import { creditStatusLook } from "../../shell/documents/credit-statuses.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { fillOf } from "../../shell/kit/figures/fills.ts"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { TwoLines } from "../../shell/kit/lists/two-lines.tsx"
import { creditLabelOf, type DueStatus, dueLabel, dueStatusOf, isOverdue } from "./credit-standing.ts"
import type { CreditsReportFilterState } from "./use-credits-report.ts"

const CREDITS_PAGE_SIZE = 25

/**
 * A function of the day and not a constant, since the due date cell needs today. Each column pairs
 * what is drawn with a plain value to sort by, as the drawn cell is markup and cannot be compared.
 */
const columnsOn = (today: DayText): DataColumn<CreditsReportRow>[] => [
  {
    id: "ticketNumber",
    header: "Ticket",
    width: "hug",
    cell: (credit) => (
      <span className="flex items-center gap-2 font-semibold">
        <Badge>CRD</Badge>
        {creditLabelOf(credit)}
      </span>
    ),
    sortBy: creditLabelOf,
  },
  {
    id: "customerName",
    header: "Cliente",
    width: "fill",
    className: "min-w-28",
    // The name of who registered the credit may be null or empty; both come out as a dash.
    cell: ({ customerName, createdBy }) => (
      <TwoLines main={customerName} under={`Registró ${createdBy || "—"}`} />
    ),
    sortBy: ({ customerName }) => customerName,
  },
  {
    id: "dueDate",
    header: "Vencimiento",
    width: "hug",
    cell: (credit) => <DueCell status={dueStatusOf(credit, today)} dueDate={credit.dueDate} />,
    // The day is text with the year first, so comparing texts compares days: "2025-03-09" comes
    // before "2025-03-10". Credits without a date give null here and are kept last in both
    // directions.
    sortBy: ({ dueDate }) => dueDate,
  },
  {
    id: "status",
    header: "Estado",
    width: "hug",
    cell: ({ status }) => {
      const { label, tone } = creditStatusLook(status)
      return (
        <span className="flex items-center gap-1.5 text-sm">
          <i aria-hidden className="size-1.5 rounded-full" style={{ background: `hsl(${fillOf(tone)})` }} />
          {label}
        </span>
      )
    },
    // Sorts by the status code and not by the Spanish label, so the groups may not come in the
    // alphabetical order of what is read on screen.
    sortBy: ({ status }) => status,
  },
  {
    id: "createdAt",
    header: "Fecha",
    width: "hug",
    cell: ({ createdAt }) => (
      <>
        {formatInBogota(createdAt, "D MMM YYYY")}
        <div className="quiet text-xs">{formatInBogota(createdAt, "h:mm a")}</div>
      </>
    ),
    // Sorted by the instant in milliseconds, so two credits of the same day still order by their
    // time.
    sortBy: ({ createdAt }) => Date.parse(createdAt),
  },
  {
    id: "totalAmount",
    header: "Total",
    align: "right",
    width: "hug",
    cell: ({ totalAmount }) => formatCurrency(totalAmount),
    sortBy: ({ totalAmount }) => totalAmount,
  },
  {
    id: "paidAmount",
    header: "Abonado",
    align: "right",
    width: "hug",
    cell: ({ paidAmount }) => (
      <span className={paidAmount > 0 ? "is-good" : "quiet"}>{formatCurrency(paidAmount)}</span>
    ),
    sortBy: ({ paidAmount }) => paidAmount,
  },
  {
    id: "balance",
    header: "Saldo",
    align: "right",
    width: "hug",
    // Zero or less counts as settled and is drawn as good; anything above zero is still owed.
    cell: ({ balance }) => <b className={balance > 0 ? "is-bad" : "is-good"}>{formatCurrency(balance)}</b>,
    sortBy: ({ balance }) => balance,
  },
]

/**
 * Overdue and today get a badge, and a credit that is settled or has no date gets quiet text. What
 * falls through to the end is an upcoming one, which shows the date too: on 10 March, a credit due
 * on the 15th reads "Faltan 5 días" with the date beneath it.
 */
function DueCell({ status, dueDate }: { status: DueStatus; dueDate: DayText | null }) {
  const label = dueLabel(status)
  if (status.kind === "overdue") return <Badge tone="bad">{label}</Badge>
  if (status.kind === "today") return <Badge tone="due">{label}</Badge>
  if (status.kind !== "upcoming") return <span className="quiet text-xs">{label}</span>
  return (
    <>
      {label}
      <div className="quiet text-xs">{formatDayText(dueDate, "D MMM YYYY")}</div>
    </>
  )
}

export function CreditsReportTable({
  credits,
  filters,
  isLoading,
  selectedIds,
  onSelect,
  onOpen,
}: {
  credits: readonly CreditsReportRow[]
  /** Those that they passed. */
  filters: CreditsReportFilterState
  isLoading: boolean
  selectedIds: readonly number[]
  onSelect: (ids: number[]) => void
  onOpen: (ticketId: number) => void
}) {
  const today = useBusinessToday()
  // Kept until the day changes, so that a render caused by a selection or a new filter does not
  // hand the list a new set of columns.
  const columns = useMemo(() => columnsOn(today), [today])
  // The filters are passed as the question that the rows answer. A changed question takes the
  // reader back to page 1, while new rows for the same question leave the page where it is.
  return (
    <DataTable
      columns={columns}
      rows={credits}
      rowId={({ id }) => id}
      pageSize={CREDITS_PAGE_SIZE}
      hasTwoLines
      question={filters}
      isLoading={isLoading}
      empty={
        <ReportEmptyState
          title="No hay créditos con estos filtros"
          hint="Prueba con otro estado, otro rango de fechas o quita la búsqueda."
        />
      }
      selection={{
        ids: selectedIds,
        onChange: onSelect,
        // The checkbox is named after the credit, so that a screen reader can tell one row's box
        // from the next.
        labelOf: (credit) => `Seleccionar ${creditLabelOf(credit)}`,
      }}
      onOpen={({ id }) => onOpen(id)}
      rowClassName={(credit) => isOverdue(credit, today) && "not-hover:not-aria-selected:bg-destructive/5"}
    />
  )
}
