/*
 * Shows the totals from summarize as one leading figure, with a bar of the segments beneath it,
 * and four smaller cells. It computes nothing but the share at risk. The bar and its legend are
 * drawn from the same filtered list, so their colours and order agree.
 */
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { ReportSummaryCell, SummaryLead, SummarySurface } from "../../shell/kit/figures/summary.tsx"
import { type RfmTotals, SEGMENT_BAR } from "./rfm-customers.ts"

export function RFMSummary({
  summary: { count, amount, profit, margin, averageTicket, segments },
  showProfit,
}: {
  summary: RfmTotals
  /**
   * Without the right to see profit, that cell gives way to the occasional buyers, so the strip
   * keeps its four cells either way.
   */
  showProfit: boolean
}) {
  // The share is worked out only when somebody is at risk, which also keeps it from dividing by a
  // count of zero: 1 of 4 reads 25%, nobody at risk reads as a sentence instead.
  const atRisk = segments.at_risk
  return (
    <SummarySurface ariaLabel="Resumen de clientes">
      <SummaryLead
        label="Ventas a tus clientes"
        value={formatCurrency(amount)}
        hint={`${formatCount(count, "cliente", "clientes")} · ticket promedio ${formatCurrency(averageTicket)}`}
        footer={<SegmentBar segments={segments} total={count} />}
      />
      <ReportSummaryCell
        label="En riesgo de perderse"
        value={formatNumber(atRisk)}
        valueClassName={atRisk > 0 ? "is-due" : undefined}
        hint={
          atRisk > 0
            ? `${Math.round((atRisk * 100) / count)}% · pasaron 1,5× su ritmo sin volver`
            : "Todos dentro de su ritmo"
        }
      />
      <ReportSummaryCell
        label="Recurrentes"
        value={formatNumber(segments.loyal)}
        hint="Compraron 3 o más días y están al día"
      />
      {showProfit ? (
        <ReportSummaryCell
          label="Ganancia"
          value={formatCurrency(profit)}
          valueClassName={profit < 0 ? "is-bad" : "is-good"}
          hint={`Margen ${formatNumber(margin, 1)}%`}
        />
      ) : (
        <ReportSummaryCell
          label="Ocasionales"
          value={formatNumber(segments.regular)}
          hint="Dos compras, al día"
        />
      )}
      <ReportSummaryCell
        label="Una sola compra"
        value={formatNumber(segments.single)}
        hint="Aún sin ritmo: buen momento para volver a escribirles"
      />
    </SummarySurface>
  )
}

/**
 * The colours alone tell a screen reader nothing, so the bar is announced as one image whose label
 * lists each segment with its count.
 */
function SegmentBar({ segments, total }: { segments: RfmTotals["segments"]; total: number }) {
  if (total === 0) return null
  // Empty segments are left out of bar, label and legend alike. The counts serve as flexGrow just
  // as they are, without being turned into percentages: 6 loyal and 2 single customers grow three
  // to one.
  const shown = SEGMENT_BAR.filter(({ key }) => segments[key] > 0)
  return (
    <>
      <div
        className="segment-bar"
        role="img"
        aria-label={shown.map(({ key, label }) => `${label}: ${segments[key]}`).join(", ")}
      >
        {shown.map(({ key, tone }) => (
          <i key={key} style={{ flexGrow: segments[key], background: tone }} />
        ))}
      </div>
      <ul className="segment-legend">
        {shown.map(({ key, label, tone }) => (
          <li key={key}>
            <i aria-hidden style={{ background: tone }} />
            {label} <b>{formatNumber(segments[key])}</b>
          </li>
        ))}
      </ul>
    </>
  )
}
