/*
 * Shows the closure of one day for all businesses together and then for each in a section of its
 * own. The chosen day is the only state here; changing it changes the query, and Loaded draws the
 * figures once the answer is there. The totals and each branch arrive as the same kind of raw
 * figures and pass through buildDayBreakdown, so profit and margin are worked out in the same way
 * for both.
 */
import { Store } from "lucide-react"
import { useState } from "react"
import { businessToday } from "../../../common/business-day.ts"
import { formatCount, formatNumber } from "../../../common/formats/numbers.ts"
import { buildDayBreakdown, type ClosureFigures } from "../../../common/reports/day-breakdown.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { CollapsibleSection } from "../../shell/kit/sections/collapsible-section.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { DayButton } from "../day-button.tsx"
import { formatBalance } from "../signed-money.ts"
import { type BranchClosure, useBranchesClosure } from "./closure-queries.ts"
import { ClosureBreakdownSections } from "./closure-sections.tsx"

/**
 * Zero counts as good, so a day without sales is not shown as a loss.
 */
const toneOf = (amount: number) => (amount < 0 ? "is-bad" : "is-good")

export function BranchesSummary() {
  // The function form reads the clock only on the first render. The day then stays as it is until
  // another is picked, even past midnight.
  const [date, setDate] = useState(() => businessToday())
  // The key of this query begins with "daily-closure", the same word the refresh button is given,
  // so the two must change together.
  const closure = useBranchesClosure(date)
  return (
    <>
      <div className="toolbar flex-wrap">
        <span className="tile info">
          <Store aria-hidden />
        </span>
        <div className="mr-auto">
          <h2 className="font-semibold">Resumen por sucursal</h2>
          <p className="quiet text-sm">El resumen del día de cada negocio, con el total consolidado</p>
        </div>
        <DayButton day={date} onChange={setDate} />
        <RefreshButton reads={["daily-closure"]} />
      </div>
      <Loaded
        query={closure}
        text="No se pudo cargar el resumen de sucursales."
        tellsStale
        waiting={
          <div className="panel min-h-[220px] place-items-center justify-center">
            <Spinner label="Cargando el resumen de sucursales" />
          </div>
        }
      >
        {({ totals, branches }) => (
          <>
            <ConsolidatedTotals totals={totals} branchCount={branches.length} />
            <div className="folds">
              {branches.map((branch, place) => (
                <BranchAccordionItem key={branch.companyId} {...branch} defaultOpen={place === 0} />
              ))}
            </div>
          </>
        )}
      </Loaded>
    </>
  )
}

/**
 * The totals come ready from the server and are not added up from the branches here; the number of
 * branches only feeds the hint under the sales.
 */
function ConsolidatedTotals({ totals, branchCount }: { totals: ClosureFigures; branchCount: number }) {
  // Gives the consolidated profit from the consolidated figures, by the same steps as for a single
  // business.
  const { totalSaleDay, saleProfit, totalCollected, realProfit } = buildDayBreakdown(totals)
  const hint = formatCount(branchCount, "negocio", "negocios")
  return (
    <StatStrip
      ariaLabel="Total consolidado"
      items={[
        { label: "Ventas", value: formatBalance(totalSaleDay), hint },
        { label: "Ganancia", value: formatBalance(saleProfit), valueClassName: toneOf(saleProfit) },
        { label: "Recogido", value: formatBalance(totalCollected) },
        { label: "Ganancia real", value: formatBalance(realProfit), valueClassName: toneOf(realProfit) },
      ]}
    />
  )
}

/**
 * Only the first business in the answer is asked to start open, so that details show at once
 * without unfolding them all. The main business and its branches share this layout and differ in
 * badge and icon tone.
 */
function BranchAccordionItem({
  name,
  isBranch,
  closure,
  defaultOpen = false,
}: BranchClosure & { defaultOpen?: boolean }) {
  // Computed once for both the header and the sections inside, so the figures seen while folded
  // match those seen when open. Sales turn red only below zero and otherwise stay neutral, unlike
  // the profit, which is always coloured.
  const day = buildDayBreakdown(closure)
  return (
    <CollapsibleSection
      grouped
      icon={Store}
      iconTone={isBranch ? "neutral" : "info"}
      defaultOpen={defaultOpen}
      title={
        <span className="flex items-center gap-2">
          <Cut text={name} />
          <Badge tone={isBranch ? "neutral" : "primary"}>{isBranch ? "Sucursal" : "Principal"}</Badge>
        </span>
      }
      subtitle={
        <>
          Ganancia <span className={toneOf(day.saleProfit)}>{formatBalance(day.saleProfit)}</span> ·{" "}
          {formatNumber(day.saleMargin, 1)}%
        </>
      }
      trailing={
        <span className="text-right">
          <small className="block">Venta del día</small>
          <b className={joinClasses("money", day.totalSaleDay < 0 && "is-bad")}>
            {formatBalance(day.totalSaleDay)}
          </b>
        </span>
      }
    >
      <div className="closure-wide">
        <ClosureBreakdownSections b={day} hidePurchasePayments />
      </div>
    </CollapsibleSection>
  )
}
