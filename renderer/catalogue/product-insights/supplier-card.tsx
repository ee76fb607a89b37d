/*
 * Draws one supplier of the price ranking as a toggle button. The price differences arrive already
 * worked out in the ranking, so the card only decides which of them to show. The selection lives
 * with the parent: a click calls back, and isSelected returns as the pressed state and the text at
 * the foot.
 */
import { CalendarDays, Crown, History, Plus, TrendingUp } from "lucide-react"
import type { ReactNode } from "react"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCurrency, formatMargin, formatNumber } from "../../../common/formats/numbers.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import type { RankedSupplier } from "./price-ranking.ts"

export function SupplierCard({
  supplier,
  unit,
  index,
  isSelected,
  onClick,
}: {
  supplier: RankedSupplier
  /** What the price is for. */
  unit: string
  /**
   * Place in the list, handed to the stylesheet as --place.
   */
  index: number
  isSelected: boolean
  onClick: () => void
}) {
  // The percentage badge and the amount depend on diffAbs, not on isBest: a supplier tied with the
  // cheapest has isBest false and diffAbs 0, so it shows neither the crown nor an increase. With a
  // best price of 100, one at 110 shows 10 % and 10 in money, its badge in the bad tone if it is
  // last and the due tone otherwise. A false isBest becomes undefined, so that React leaves
  // data-best out instead of writing "false".
  const { supplier_name, packaging_name, diffAbs, diffPct, isBest, isWorst } = supplier
  return (
    <button
      type="button"
      className="price-card-button"
      data-best={isBest || undefined}
      style={{ "--place": index }}
      aria-pressed={isSelected}
      onClick={onClick}
    >
      {isBest && (
        <Badge tone="good" className="best">
          <Crown aria-hidden className="size-3.5" />
          Mejor precio
        </Badge>
      )}
      <span className="flex items-center justify-between gap-2">
        <Cut className="font-semibold" text={supplier_name} />
        {diffAbs > 0 && (
          <Badge tone={isWorst ? "bad" : "due"}>
            <TrendingUp aria-hidden className="size-3.5" />+{formatMargin(diffPct)}
          </Badge>
        )}
      </span>
      <span>
        <b className="money">{formatCurrency(supplier.price)}</b>
        <small className="quiet">por {unit}</small>
        {diffAbs > 0 && <small className="is-due">+{formatCurrency(diffAbs)} sobre el mejor</small>}
      </span>
      <span className="grid gap-1 text-sm">
        <StatRow label="Cantidad">
          {formatNumber(supplier.packaging_qty, 4)} {packaging_name}
        </StatRow>
        <StatRow
          label={
            <>
              <CalendarDays aria-hidden className="size-3.5" />
              Última
            </>
          }
        >
          {formatInMachineZone(supplier.invoice_date, "DD MMM YYYY")}{" "}
          <span className="font-mono text-xs">{supplier.purchase_number}</span>
        </StatRow>
      </span>
      <span className="foot">
        <History aria-hidden />
        {isSelected ? "Mostrando historial" : "Ver historial"}
        <Plus aria-hidden className="turning" />
      </span>
    </button>
  )
}

const StatRow = ({ label, children }: { label: ReactNode; children: ReactNode }) => (
  <span className="flex justify-between gap-3">
    <span className="quiet inline-flex items-center gap-1">{label}</span>
    <span className="text-right">{children}</span>
  </span>
)
