import { CalendarClock, TriangleAlert } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { TicketCreditView } from "../../../common/sales/ticket-view.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { CollapsibleSection } from "../../shell/kit/collapsible-section.tsx"
import { formatDay } from "../ticket-dates.ts"
import { isCreditOverdue } from "../ticket-standing.ts"
import { SimpleMetric } from "./simple-metric.tsx"

const STATES = { good: "Pagado", bad: "Vencido", due: "Vigente" }

export function CreditDetailsSection({ credit }: { credit: TicketCreditView }) {
  const isPaid = credit.status === "PAID"
  const isOverdue = !isPaid && isCreditOverdue(credit.dueDate)
  const tone = isPaid ? "good" : isOverdue ? "bad" : "due"
  return (
    <CollapsibleSection
      grouped
      title="Detalles del crédito"
      subtitle={`Saldo ${formatCurrency(credit.balance)}`}
      icon={CalendarClock}
      iconTone={tone}
      trailing={<Badge tone={tone}>{STATES[tone]}</Badge>}
      defaultOpen={isOverdue || (!isPaid && credit.balance > 0)}
    >
      <dl className="metrics">
        <SimpleMetric label="Monto total" value={formatCurrency(credit.totalAmount)} />
        <SimpleMetric label="Abonado" value={formatCurrency(credit.paidAmount)} tone="good" />
        <SimpleMetric label="Saldo pendiente" value={formatCurrency(credit.balance)} tone={tone} />
        <SimpleMetric
          label="Vencimiento"
          value={formatDay(credit.dueDate)}
          {...(isOverdue && { tone, icon: TriangleAlert })}
        />
      </dl>
    </CollapsibleSection>
  )
}
