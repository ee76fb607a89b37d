/*
 * Shows a document's total, with profit, margin and outstanding balance where they apply. The
 * total and the balance stay in view when the card is folded; author and time are in the part that
 * unfolds.
 */
import { ChevronDown, Clock } from "lucide-react"
import { Collapsible } from "radix-ui"
import { formatCurrency, formatMargin } from "../../../common/formats/numbers.ts"
import { SimpleMetric } from "../../shell/documents/simple-metric.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { InfoRow } from "../../shell/kit/sections/section-header.tsx"
import type { DisplayedFigures } from "../displayed-ticket.ts"
import { formatDateTime } from "../ticket-dates.ts"

/**
 * Profit and margin are hidden together, since either one with the total reveals the other. A
 * `pendingBalance` of null hides the banner, but 0 would show it; likewise turn 0 gets a badge
 * while null and undefined get none.
 */
export function FinancialSummaryCard({
  total,
  profit,
  margin,
  createdBy,
  createdAt,
  canViewProfit,
  pendingBalance,
  turnNumber,
}: DisplayedFigures & { canViewProfit: boolean; pendingBalance: number | null; turnNumber?: number | null }) {
  // One tone for both figures: a loss of 1 is «bad», and breaking even at 0 counts as «good».
  const tone = profit < 0 ? "bad" : "good"
  return (
    <Collapsible.Root className="money-card">
      <Collapsible.Trigger>
        <strong>Resumen financiero</strong>
        {turnNumber != null && <Badge tone="primary">Turno {turnNumber}</Badge>}
        <ChevronDown aria-hidden />
      </Collapsible.Trigger>
      <div className="row">
        <b className="money big">{formatCurrency(total)}</b>
        {canViewProfit && (
          <dl>
            <SimpleMetric label="Ganancia" value={formatCurrency(profit)} tone={tone} />
            <SimpleMetric label="Margen" value={formatMargin(margin)} tone={tone} />
          </dl>
        )}
      </div>
      {pendingBalance !== null && <PendingBalanceBanner amount={pendingBalance} />}
      <Collapsible.Content className="fold-body">
        <dl className="pt-2">
          <InfoRow label="Registrado por" value={createdBy || "—"} />
          <InfoRow label="Fecha y hora" value={formatDateTime(createdAt)} />
        </dl>
      </Collapsible.Content>
    </Collapsible.Root>
  )
}

const PendingBalanceBanner = ({ amount }: { amount: number }) => (
  <div className="notice due">
    <Clock aria-hidden />
    <span>Saldo pendiente</span>
    <b className="money">{formatCurrency(amount)}</b>
  </div>
)
