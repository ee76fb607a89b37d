/*
 * Shows a ticket's credit in a fold, with one tone driving the badge, the fold's icon and the
 * colour of the balance. The tone comes from the credit's status and due date unless the ticket is
 * voided, and it also helps decide whether the fold starts open.
 */
import { CalendarClock, TriangleAlert } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { TicketCreditView } from "../../../common/sales/ticket-view.ts"
import { SimpleMetric } from "../../shell/documents/simple-metric.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { CollapsibleSection } from "../../shell/kit/sections/collapsible-section.tsx"
import { formatDay } from "../ticket-dates.ts"
import { isCreditOverdue } from "../ticket-standing.ts"

const STATES = { good: "Pagado", bad: "Vencido", due: "Vigente", neutral: "Anulado" }

/**
 * Paid is tested first, so a debt settled late doesn't read as «Vencido».
 */
function toneOf({ status, dueDate }: TicketCreditView) {
  if (status === "PAID") return "good"
  return isCreditOverdue(dueDate) ? "bad" : "due"
}

export function CreditDetailsSection({ credit, isVoided }: { credit: TicketCreditView; isVoided: boolean }) {
  // A void ends the debt, though the credit's record keeps its last balance.
  const tone = isVoided ? "neutral" : toneOf(credit)
  // Feeds the subtitle and the pending figure alike; the total and paid amounts keep what the
  // record says even after a void.
  const balance = isVoided ? 0 : credit.balance
  const isOverdue = tone === "bad"
  // An overdue credit starts open, as does a current one with 50 left; a current one with 0 left
  // starts folded, like a paid or voided one.
  return (
    <CollapsibleSection
      grouped
      title="Detalles del crédito"
      subtitle={`Saldo ${formatCurrency(balance)}`}
      icon={CalendarClock}
      iconTone={tone}
      trailing={<Badge tone={tone}>{STATES[tone]}</Badge>}
      defaultOpen={isOverdue || (tone === "due" && balance > 0)}
    >
      <dl className="metrics">
        <SimpleMetric label="Monto total" value={formatCurrency(credit.totalAmount)} />
        <SimpleMetric label="Abonado" value={formatCurrency(credit.paidAmount)} tone="good" />
        <SimpleMetric label="Saldo pendiente" value={formatCurrency(balance)} tone={tone} />
        <SimpleMetric
          label="Vencimiento"
          value={formatDay(credit.dueDate)}
          {...(isOverdue && { tone, icon: TriangleAlert })}
        />
      </dl>
    </CollapsibleSection>
  )
}
