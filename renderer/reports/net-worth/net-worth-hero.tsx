/*
 * Draws the head of the net worth report: the net worth itself, a bar that splits the assets into
 * own and owed, and cells for assets, liabilities and the equity ratio. Both shares are worked out
 * once, as whole percentages of the total assets, and the same numbers feed the bar, its legend
 * and the ratio cell, so these can't disagree.
 */
import { type LucideIcon, TrendingDown, TrendingUp } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { NetWorthData } from "../../../common/reports/net-worth.ts"
import { type FillTone, fillOf } from "../../shell/kit/figures/fills.ts"
import { ReportSummaryCell, SummaryLead, SummarySurface } from "../../shell/kit/figures/summary.tsx"
import type { SideTone } from "./net-worth-line.tsx"
import { percentOf } from "./net-worth-lines.ts"

/** What the business is worth, and which part of what it owns is its own. */
export function NetWorthHero({ netWorth, assets, liabilities }: NetWorthData) {
  // With assets of 200 and debts of 50, a net worth of 150 gives 75 here and 25 below. With debts
  // of 260 the net worth is -60, so -30 is raised to 0 and 130 is lowered to 100: a bar can't show
  // less than nothing or more than its width. Without assets both are 0.
  const equity = Math.max(percentOf(netWorth, assets.total), 0)
  const owed = Math.min(percentOf(liabilities.total, assets.total), 100)
  return (
    <SummarySurface ariaLabel="Patrimonio total" className="worth-hero">
      <SummaryLead
        label="Patrimonio total"
        value={<span className={netWorth < 0 ? "is-bad" : undefined}>{formatCurrency(netWorth)}</span>}
        footer={
          <>
            <div aria-hidden className="bar flex gap-0.5 overflow-hidden">
              <Part tone="good" percent={equity} />
              <Part tone="bad" percent={owed} />
            </div>
            <p className="quiet mt-2 flex flex-wrap items-center gap-x-4">
              <LegendDot tone="good" text={`Patrimonio ${equity}%`} />
              <LegendDot tone="bad" text={`Pasivos ${owed}%`} />
              <span>de los activos</span>
            </p>
          </>
        }
      />
      <HeroMetric icon={TrendingUp} label="Activos" value={assets.total} tone="good" />
      <HeroMetric icon={TrendingDown} label="Pasivos" value={liabilities.total} tone="bad" />
      <ReportSummaryCell label="Razón patrimonial" value={`${equity}%`} hint="de tus activos son propios" />
    </SummarySurface>
  )
}

const HeroMetric = ({
  icon: Icon,
  label,
  value,
  tone,
}: {
  icon: LucideIcon
  label: string
  value: number
  /**
   * Becomes part of a class name, is-good or is-bad.
   */
  tone: SideTone
}) => (
  <ReportSummaryCell
    label={
      <span className="flex items-center gap-1.5">
        <Icon aria-hidden className="size-4" />
        {label}
      </span>
    }
    value={formatCurrency(value)}
    valueClassName={`is-${tone}`}
  />
)

/**
 * A share of 0 draws nothing, so no empty piece takes up a gap in the bar. Pieces don't shrink to
 * make room for that gap; what it pushes over the edge is cut off by the bar.
 */
const Part = ({ tone, percent }: { tone: FillTone; percent: number }) =>
  percent > 0 && (
    <span className="shrink-0" style={{ width: `${percent}%`, background: `hsl(${fillOf(tone)})` }} />
  )

const LegendDot = ({ tone, text }: { tone: FillTone; text: string }) => (
  <span className="inline-flex items-center gap-1.5">
    <i aria-hidden className="dot" style={{ background: `hsl(${fillOf(tone)})` }} />
    {text}
  </span>
)
