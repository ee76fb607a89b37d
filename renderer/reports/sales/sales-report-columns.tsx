/*
 * Defines the columns of the sales report and draws their cells, for two kinds of row in one
 * table: tickets, and the notes that adjust them. Nearly every cell first asks which kind it has,
 * since a note has no payment or status to show and is drawn smaller under its ticket. The columns
 * are built for a range of days, which decides how much of a date is written. Amounts go through
 * the display helpers of the rows, not straight from the fields. Leaving out the columns on profit
 * is up to the caller; here they are only marked.
 */
import {
  Ban,
  Banknote,
  CircleDashed,
  Clock,
  CornerDownRight,
  CreditCard,
  FileText,
  Landmark,
  Wallet,
} from "lucide-react"
import { type DateRange, dateRangeTypeOf } from "../../../common/formats/date-ranges.ts"
import { formatInBogota } from "../../../common/formats/date-time.ts"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { SalesReportRow } from "../../../common/reports/sales-report.ts"
import { Badge, type Tone } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import type { DataColumn } from "../../shell/kit/lists/data-table.tsx"
import {
  displayProfitOf,
  displayTotalOf,
  isAlreadyIncluded,
  isNoteRow,
  type SalesColumnId,
} from "./sales-rows.ts"

/**
 * The narrower `id` lets the table look up how to sort a column by its id, so a new column needs
 * its sort value there as well.
 */
interface SalesColumn extends DataColumn<SalesReportRow> {
  id: SalesColumnId
  /** Not for employees. */
  profitOnly?: boolean
}

/** For the days of the report. A note `isAlone` where its ticket is not listed: it would seem to belong to the one above. */
export const salesReportColumns = (
  range: DateRange,
  isAlone: (note: SalesReportRow) => boolean,
): SalesColumn[] => [
  { id: "ticketNumber", header: "Ticket", width: "hug", cell: (row) => <NumberCell row={row} /> },
  {
    id: "customerName",
    header: "Cliente",
    width: "fill",
    className: "min-w-40",
    // True for notes only, as the caller decides it, so a ticket gets no line about what it
    // adjusts.
    cell: (row) => <CustomerCell row={row} isAlone={isAlone(row)} />,
  },
  {
    id: "paymentType",
    header: "Pago",
    width: "hug",
    // For a note this is `false`, which React draws as an empty cell.
    cell: (row) => !isNoteRow(row) && <PaymentCell type={row.paymentType} />,
  },
  { id: "isPending", header: "Estado", width: "hug", cell: (row) => <SalesStatusPill ticket={row} /> },
  {
    id: "createdAt",
    header: "Fecha",
    width: "hug",
    // The range goes along because the same moment is written differently in a report of one day
    // and in one of several.
    cell: (row) => <DateCell iso={row.createdAt} range={range} />,
  },
  { id: "consolidatedTotal", header: "Total", align: "right", cell: (row) => <TotalCell row={row} /> },
  {
    id: "profit",
    header: "Ganancia",
    align: "right",
    profitOnly: true,
    cell: (row) => {
      // A profit of exactly zero counts as good; only a loss is marked.
      const profit = displayProfitOf(row)
      return <span className={profit < 0 ? "is-bad" : "is-good"}>{formatCurrency(profit)}</span>
    },
  },
  {
    id: "margin",
    header: "Margen",
    align: "right",
    profitOnly: true,
    cell: ({ margin }) => <span className="quiet">{formatNumber(margin, 1)}%</span>,
  },
]

/**
 * Both choices have a default: a note that is not a credit gets "ND", and a ticket that is not a
 * sale gets "PED".
 */
export function getTicketBadge(row: SalesReportRow): { label: string; tone: Tone } {
  if (isNoteRow(row))
    return row.noteType === "CREDIT" ? { label: "NC", tone: "due" } : { label: "ND", tone: "primary" }
  return row.ticketType === "SALE" ? { label: "VEN", tone: "good" } : { label: "PED", tone: "due" }
}

/**
 * The number shown is the first that is not empty. A sale that has both PED-7 and VEN-7 therefore
 * shows VEN-7, an order falls back on its ticket number, and a note shows its own number before
 * either.
 */
function NumberCell({ row }: { row: SalesReportRow }) {
  const { label, tone } = getTicketBadge(row)
  const { notesCount } = row
  // The icon has no visible words, so this text serves both as its tooltip and as its name for
  // screen readers.
  const notes = `${formatCount(notesCount, "nota", "notas")} de ajuste`
  return (
    <div className={joinClasses("flex items-center gap-2", isNoteRow(row) ? "pl-3" : "font-semibold")}>
      {isNoteRow(row) && <CornerDownRight aria-hidden className="size-3.5" />}
      <Badge tone={tone}>{label}</Badge>
      {row.noteNumber || row.saleNumber || row.ticketNumber}
      {notesCount > 0 && (
        <span className="quiet inline-flex items-center gap-0.5 text-xs" title={notes}>
          <FileText aria-label={notes} className="size-3.5" />
          {notesCount}
        </span>
      )}
    </div>
  )
}

/**
 * A ticket gets a fixed height for its two lines, name and who registered it; a note has just the
 * name. A note that stands alone also names what it adjusts, by sale number, else ticket number,
 * else in general words.
 */
const CustomerCell = ({ row, isAlone }: { row: SalesReportRow; isAlone: boolean }) => (
  <div className={isNoteRow(row) ? "" : "flex h-14 flex-col justify-center"}>
    <Cut as="div" text={row.customerName} />
    {!isNoteRow(row) && <Cut as="div" className="quiet text-xs" text={`Registró ${row.createdBy || "—"}`} />}
    {isAlone && (
      <Cut
        as="div"
        className="text-xs"
        text={`Ajusta ${row.parentSaleNumber || row.parentTicketNumber || "otra venta"}`}
      />
    )}
  </div>
)

const PAYMENT_TYPE_META = {
  CASH: { label: "Contado", icon: Banknote, className: "quiet" },
  TRANSFER: { label: "Consignación", icon: Landmark, className: "quiet" },
  MIXED: { label: "Mixto", icon: Wallet, className: "quiet" },
  CREDIT: { label: "Crédito", icon: CreditCard, className: "is-due" },
  UNDEFINED: { label: "Sin definir", icon: CircleDashed, className: "quiet italic" },
}

function PaymentCell({ type }: { type: SalesReportRow["paymentType"] }) {
  // A type that is missing from the table, or no type at all, is shown as "Sin definir" rather
  // than breaking the row.
  const { label, icon: Icon, className } = PAYMENT_TYPE_META[type] ?? PAYMENT_TYPE_META.UNDEFINED
  return (
    <span className={joinClasses("flex items-center gap-1.5 text-sm", className)}>
      <Icon aria-hidden className="size-4" />
      {label}
    </span>
  )
}

/**
 * The order of the checks matters. A voided ticket says so whatever its type, even with a balance
 * still due; after that, orders drop out, and only sales are told apart as pending or collected.
 */
function SalesStatusPill({ ticket }: { ticket: SalesReportRow }) {
  if (isNoteRow(ticket)) return null
  if (ticket.isDeleted)
    return (
      <Badge tone="bad">
        <Ban aria-hidden />
        Anulada
      </Badge>
    )
  if (ticket.ticketType !== "SALE") return null
  // The amount still due is in the tooltip, so the column stays narrow.
  if (ticket.isPending)
    return (
      <Badge tone="due" title={`Saldo por cobrar: ${formatCurrency(ticket.balanceDue)}`}>
        <Clock aria-hidden />
        Pendiente
      </Badge>
    )
  return (
    <span className="quiet flex items-center gap-1.5 text-sm">
      <i aria-hidden className="size-1.5 rounded-full bg-success" />
      Cobrada
    </span>
  )
}

function DateCell({ iso, range: { from, to } }: { iso: string; range: DateRange }) {
  const time = formatInBogota(iso, "h:mm a")
  // A sale brings its notes of later days along: a time alone would put them on the day of the report.
  const day = formatInBogota(iso, "YYYY-MM-DD")
  // The range is stretched to take in this row's day, for this row alone. In a report of 10 March,
  // a note of 12 March gives 10 to 12 March, so its cell shows the day above the time, while the
  // sales of the 10th keep just the time. The days compare correctly as text because year, month
  // and day have fixed widths.
  const rangeType = dateRangeTypeOf({ from: day < from ? day : from, to: day > to ? day : to })
  if (rangeType === "same-day") return time
  return (
    <>
      {formatInBogota(iso, rangeType === "multi-year" ? "D MMM YYYY" : "D MMM")}
      <div className="quiet text-xs">{time}</div>
    </>
  )
}

/**
 * An amount below zero on a note is a credit and is coloured as due; zero or more takes the
 * primary colour. A voided ticket's total is struck through but stays readable.
 */
function TotalCell({ row }: { row: SalesReportRow }) {
  const total = displayTotalOf(row)
  const tone = isNoteRow(row)
    ? total < 0
      ? "is-due"
      : "text-primary"
    : row.isDeleted
      ? "is-bad line-through"
      : "font-semibold"
  // A note whose amount is already inside its ticket's total is marked "incl."; without the mark,
  // a reader adding up the column would count it twice.
  if (!isAlreadyIncluded(row)) return <span className={tone}>{formatCurrency(total)}</span>
  return (
    <span
      className={tone}
      title="Este ajuste ya está aplicado en el total de la venta de arriba: no se suma aparte."
    >
      <small className="quiet">incl.</small> {formatCurrency(total)}
    </span>
  )
}
