/*
 * Draws the short strip of four figures for a set of closure totals: sales, profit, money
 * collected and real profit. The sums come from buildDayBreakdown, and only the two profits are
 * coloured by their sign.
 */
import { buildDayBreakdown, type ClosureFigures } from "../../../common/reports/day-breakdown.ts"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { formatBalance } from "../signed-money.ts"

/**
 * Zero counts as good: -1 gives "is-bad", 0 and 1 give "is-good".
 */
export const toneOf = (amount: number) => (amount < 0 ? "is-bad" : "is-good")

/** What a day came to, before all its lines. */
export function ClosureTotals({
  totals,
  ariaLabel,
  hint,
}: {
  totals: ClosureFigures
  ariaLabel: string
  /** Whose sales they are. */
  hint?: string
}) {
  // No payments on purchases are handed over here, while MainSummaryTable passes a sum or null as
  // the second argument.
  const { totalSaleDay, saleProfit, totalCollected, realProfit } = buildDayBreakdown(totals)
  return (
    <StatStrip
      ariaLabel={ariaLabel}
      items={[
        { label: "Ventas", value: formatBalance(totalSaleDay), hint },
        {
          label: "Ganancia",
          value: formatBalance(saleProfit),
          valueClassName: toneOf(saleProfit),
        },
        { label: "Recogido", value: formatBalance(totalCollected) },
        {
          label: "Ganancia real",
          value: formatBalance(realProfit),
          valueClassName: toneOf(realProfit),
        },
      ]}
    />
  )
}
