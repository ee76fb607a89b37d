/*
 * Draws the table that sets periods side by side, one row for each sub-period and a total below.
 * Each period takes four columns, and its cells come from Cells in the body and in the footer
 * alike. The index of a period decides its colour and the line before its group, so the headings,
 * the rows and the totals must hold the periods in the same order.
 */
import { Fragment } from "react"
import type { ComparativeReportData, ComparedMetrics } from "../../../common/reports/comparisons.ts"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { DashboardCard } from "../cards/dashboard-card.tsx"
import { formatFigure, formatPercent, periodColor, toneOf } from "./comparison.ts"
import { TONE_TEXT } from "./metric-comparison.tsx"

/**
 * These headings and the four cells in Cells must agree in number and order. The length is also
 * the colSpan of a period: three periods make 1 + 3 × 4 = 13 columns.
 */
const COLUMNS = ["Ventas", "Ganancia", "Margen", "Crec."]

/** A line stands before every period but the first. */
const groupStart = (index: number) => index > 0 && "group-start"

/** Three periods of large sums are wider than a small monitor, and the last is what the report is about. */
const showNewest = (box: HTMLElement | null) => box?.scrollTo({ left: box.scrollWidth })

/**
 * The key on the scrolling box is the number of periods, so a change from two to three mounts a
 * new box and showNewest scrolls it to the right end. New figures for as many periods keep the
 * box, and with it the place the reader has scrolled to. The totals are each period's own metrics,
 * not a sum of the rows.
 */
export const BreakdownTable = ({
  periods,
  breakdown,
}: Pick<ComparativeReportData, "periods" | "breakdown">) => (
  <DashboardCard
    title="Detalle por sub-periodo"
    description="Crecimiento de las ventas contra el mismo tramo del periodo anterior"
  >
    <div key={periods.length} ref={showNewest} className="table-scroll">
      <table className="grid-table comparison-table">
        <thead>
          <tr>
            <th scope="col" rowSpan={2}>
              Sub-periodo
            </th>
            {periods.map(({ label }, index) => (
              <th
                key={label}
                scope="colgroup"
                colSpan={COLUMNS.length}
                className={joinClasses(groupStart(index))}
              >
                <i aria-hidden className="dot" style={{ background: periodColor(index, periods.length) }} />
                {label}
              </th>
            ))}
          </tr>
          <tr>
            {periods.map(({ label }, index) => (
              <Fragment key={label}>
                {COLUMNS.map((column, place) => (
                  <th key={column} scope="col" className={joinClasses("r", place === 0 && groupStart(index))}>
                    {column}
                  </th>
                ))}
              </Fragment>
            ))}
          </tr>
        </thead>
        <tbody>
          {breakdown.map((row) => (
            <tr key={row.label}>
              <th scope="row">{row.label}</th>
              {row.periods.map((cell, index) => (
                <Cells key={cell.from} metric={cell} index={index} />
              ))}
            </tr>
          ))}
        </tbody>
        <tfoot>
          <tr>
            <th scope="row">Total</th>
            {periods.map((period, index) => (
              <Cells key={period.label} metric={period} index={index} />
            ))}
          </tr>
        </tfoot>
      </table>
    </div>
  </DashboardCard>
)

/**
 * Only the first cell can carry the group line. A loss is red, and growth is coloured by its tone.
 * Growth may be missing, and then undefined goes to both toneOf and formatPercent.
 */
const Cells = ({ metric, index }: { metric: ComparedMetrics; index: number }) => (
  <>
    <td className={joinClasses("r", groupStart(index))}>{formatFigure("sales", metric)}</td>
    <td className={joinClasses("r", metric.profit < 0 && "is-bad")}>{formatFigure("profit", metric)}</td>
    <td className="r">{formatFigure("margin", metric)}</td>
    <td className={joinClasses("r", TONE_TEXT[toneOf(metric.growth?.salesPct)])}>
      {formatPercent(metric.growth?.salesPct)}
    </td>
  </>
)
