import { formatSum } from "../../../common/formats/numbers.ts"
import { buildDayBreakdown, type ClosureFigures } from "../../../common/reports/day-breakdown.ts"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { formatBalance } from "../signed-money.ts"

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
  const { totalSaleDay, saleProfit, totalCollected, realProfit } = buildDayBreakdown(totals)
  return (
    <StatStrip
      ariaLabel={ariaLabel}
      items={[
        { label: "Ventas", value: formatBalance(totalSaleDay, formatSum), hint },
        {
          label: "Ganancia",
          value: formatBalance(saleProfit, formatSum),
          valueClassName: toneOf(saleProfit),
        },
        { label: "Recogido", value: formatBalance(totalCollected, formatSum) },
        {
          label: "Ganancia real",
          value: formatBalance(realProfit, formatSum),
          valueClassName: toneOf(realProfit),
        },
      ]}
    />
  )
}
