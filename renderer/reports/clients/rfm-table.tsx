/*
 * Draws the customers as a table whose rows open into their days of purchase, where each day is a
 * button that hands customer and date to the caller. The rows appear in the order given: a click
 * on a header only reports the wanted sorting, and the caller must sort and pass the rows back.
 * The one state kept here is which customers are open. Segment and progress come from the same
 * functions that sort and count the customers, so the table agrees with the summary.
 */
import { ChevronRight, Receipt } from "lucide-react"
import { Fragment, type ReactNode, useState } from "react"
import { percentOf } from "../../../common/amounts.ts"
import type { DayText } from "../../../common/business-day.ts"
import { formatDayText } from "../../../common/formats/date-time.ts"
import { formatCount, formatCurrency, formatMargin } from "../../../common/formats/numbers.ts"
import type { CustomerRfmRow } from "../../../common/reports/customer-rfm.ts"
import { initialsOf } from "../../shell/initials.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { ProgressBar } from "../../shell/kit/figures/progress-bar.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { activateOnKey, ReportSkeletonRows } from "../../shell/kit/lists/report-rows.tsx"
import { SortHeader } from "../../shell/kit/lists/sort-header.tsx"
import type { Sorting } from "../../shell/kit/lists/sorting.ts"
import { displayPhone, formatDaysAgo, formatPeriod, toTitleCase } from "./customer-labels.ts"
import { cycleProgress, segmentOf } from "./rfm-customers.ts"

/**
 * The name goes along as stored, not in the title case shown in the row.
 */
type OpenDay = (customerId: number, customerName: string, day: DayText) => void

/** One page of customers; each opens into the days on which they bought. */
export function RFMTable({
  customers,
  endsToday,
  isLoading,
  sorting,
  onSortingChange,
  onDateClick,
  showProfit,
  renderFollowUp,
}: {
  customers: readonly CustomerRfmRow[]
  /** Whether the report runs to today, so that its last day is "hoy". */
  endsToday: boolean
  /**
   * Adds placeholder rows above the customers and does not hide them, so rows passed in while
   * loading stay visible.
   */
  isLoading: boolean
  sorting: Sorting
  onSortingChange: (sorting: Sorting) => void
  onDateClick: OpenDay
  showProfit: boolean
  /** What the column "Seguimiento" holds for a customer; without it there is no such column. */
  renderFollowUp?: (customer: CustomerRfmRow) => ReactNode
}) {
  // Must equal the number of header cells, six and one more for the follow-up, since both the
  // placeholder rows and the opened days span the table by it.
  const columns = renderFollowUp ? 7 : 6
  // Holds customer ids, not positions, so an open row stays open when the sorting changes. Several
  // can be open at once.
  const [open, setOpen] = useState<ReadonlySet<number>>(new Set())
  // Adds the id if it is missing and removes it if it is there: {1, 2} toggled with 2 gives {1},
  // and toggled with 2 again gives {1, 2}. The result is a new set, which React needs to notice
  // the change.
  const toggle = (id: number) => setOpen(open.symmetricDifference(new Set([id])))
  const sort = { sorting, onSortingChange }
  return (
    <div className="table-scroll">
      {/* biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: only the rows of a tree may say whether they are open */}
      <table role="treegrid" aria-label="Tus clientes" className="grid-table rfm-table">
        <thead>
          <tr>
            <th scope="col" className="w-10">
              <span className="sr">Detalle</span>
            </th>
            <SortHeader id="name" label="Cliente" {...sort} />
            <SortHeader id="purchases" label="Compras" {...sort} />
            <SortHeader id="last" label="Última compra" {...sort} />
            <SortHeader id="recency" label="Ritmo" {...sort} />
            <SortHeader id="total" label="Total" align="right" {...sort} />
            {renderFollowUp && <th scope="col">Seguimiento</th>}
          </tr>
        </thead>
        <tbody>
          {isLoading && <ReportSkeletonRows columns={columns} wideColumn={1} hasTwoLines />}
          {customers.map((customer) => (
            <Fragment key={customer.customerId}>
              <CustomerRow
                customer={customer}
                endsToday={endsToday}
                isOpen={open.has(customer.customerId)}
                onToggle={() => toggle(customer.customerId)}
                showProfit={showProfit}
                followUp={renderFollowUp?.(customer)}
              />
              {open.has(customer.customerId) && (
                <DayBreakdown customer={customer} columns={columns} onDateClick={onDateClick} />
              )}
            </Fragment>
          ))}
        </tbody>
      </table>
    </div>
  )
}

/**
 * The whole row is the switch, by click or by key, and therefore takes the focus and tells whether
 * it is open. The follow-up cell stops its clicks from bubbling up, as they would otherwise toggle
 * the row too.
 */
function CustomerRow({
  customer,
  endsToday,
  isOpen,
  onToggle,
  showProfit,
  followUp,
}: {
  customer: CustomerRfmRow
  endsToday: boolean
  isOpen: boolean
  onToggle: () => void
  showProfit: boolean
  followUp: ReactNode
}) {
  const { customerName, docNumber, purchaseDates, ticketCount, lastPurchaseDate, daysSinceLast } = customer
  // Colours the tile and the days since the last purchase. It rests on overdue, just as the badge
  // in Rhythm does, so the three appear together.
  const isAtRisk = segmentOf(customer) === "at_risk"
  const name = toTitleCase(customerName)
  // Leaves out whichever of phone and document is missing, with its separator; with neither, the
  // line is not drawn at all.
  const contact = [displayPhone(customer.phone), docNumber].filter(Boolean).join(" · ")
  return (
    <tr
      tabIndex={0}
      aria-expanded={isOpen}
      onClick={onToggle}
      onKeyDown={(event) => activateOnKey(event, onToggle)}
    >
      <td>
        <ChevronRight aria-hidden className="chev" />
      </td>
      <td>
        <div className="flex items-center gap-3">
          <span
            aria-hidden
            className={joinClasses("tile rounded-full font-semibold text-xs", isAtRisk ? "due" : "info")}
          >
            {initialsOf(customerName)}
          </span>
          <div className="min-w-0">
            <Cut as="b" className="block max-w-64 font-semibold" text={name} />
            {contact && <small>{contact}</small>}
          </div>
        </div>
      </td>
      <td>
        {formatCount(purchaseDates, "día", "días")}
        <small>{formatCount(ticketCount, "ticket", "tickets")}</small>
      </td>
      <td>
        {formatDayText(lastPurchaseDate, "D MMM YYYY")}
        <small className={isAtRisk ? "is-due" : undefined}>{formatDaysAgo(daysSinceLast, endsToday)}</small>
      </td>
      <td>
        <Rhythm customer={customer} />
      </td>
      <td className="r">
        <b className="font-semibold">{formatCurrency(customer.totalAmount)}</b>
        {showProfit && (
          <small className={customer.totalProfit < 0 ? "is-bad" : "is-good"}>
            {formatCurrency(customer.totalProfit)} ·{" "}
            {formatMargin(percentOf(customer.totalProfit, customer.totalAmount))}
          </small>
        )}
      </td>
      {followUp && (
        // biome-ignore lint/a11y/useKeyWithClickEvents: it only keeps a click on its button from opening the row
        <td onClick={(event) => event.stopPropagation()}>{followUp}</td>
      )}
    </tr>
  )
}

/** How often they come, and how much of the time has passed after which they count as lost. */
function Rhythm({ customer }: { customer: CustomerRfmRow }) {
  // The server decides overdue, while the bar is computed here, so the tone follows the flag and
  // not the length of the bar. For someone who comes every 4 days and was last seen 7 days ago,
  // the value is 7 / (1.5 × 4), about 1.17, so it can go past 1.
  const { avgPeriodDays, overdue } = customer
  // A single purchase gives no period to measure against, so words take the place of a bar that
  // would stand at 0.
  if (avgPeriodDays === null) return <span className="quiet">Una sola compra</span>
  return (
    <div className="rhythm">
      <span className="flex items-center gap-2">
        {formatPeriod(avgPeriodDays)}
        {overdue && <Badge tone="due">En riesgo</Badge>}
      </span>
      <ProgressBar
        thin
        tone={overdue ? "due" : undefined}
        value={cycleProgress(customer)}
        ariaLabel="Avance hacia el umbral de riesgo"
      />
    </div>
  )
}

/**
 * A table row of its own beside the customer's, not inside it, so a click on a day does not bubble
 * up and close the customer. The date serves as key, which requires that each day occurs once in
 * the breakdown; the days keep the order in which they came.
 */
const DayBreakdown = ({
  customer: { customerId, customerName, dailyBreakdown },
  columns,
  onDateClick,
}: {
  customer: CustomerRfmRow
  /**
   * Lets the single cell stretch across the full width, with or without the follow-up column.
   */
  columns: number
  onDateClick: OpenDay
}) => (
  <tr className="purchase-days">
    <td colSpan={columns}>
      <h3>Compras por día</h3>
      <div>
        {dailyBreakdown.map(({ date, total, ticketCount }) => (
          <button key={date} type="button" onClick={() => onDateClick(customerId, customerName, date)}>
            <span>
              {formatDayText(date, "ddd D MMM YYYY")}
              <small>
                <Receipt aria-hidden />
                {formatCount(ticketCount, "ticket", "tickets")}
              </small>
            </span>
            <b className="money">{formatCurrency(total)}</b>
            <ChevronRight aria-hidden />
          </button>
        ))}
      </div>
    </td>
  </tr>
)
