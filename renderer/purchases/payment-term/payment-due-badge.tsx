/*
 * Pairs each tone of a payment term with an icon and a colour, and draws them as a badge around
 * the status's own label. The table is exported so that other views of a term can look the same.
 */
import {
  AlarmClock,
  BadgeCheck,
  CalendarCheck,
  CalendarClock,
  CircleAlert,
  type LucideIcon,
} from "lucide-react"
import type { PaymentDueStatus, PaymentDueTone } from "../../../common/purchasing/payment-due.ts"
import { Badge, type Tone } from "../../shell/kit/badge.tsx"

/**
 * Every tone needs an entry, or the type check fails. `today` and `soon` look alike: the label
 * tells them apart.
 */
export const DUE_LOOKS: Record<PaymentDueTone, { icon: LucideIcon; tone: Tone }> = {
  none: { icon: CalendarClock, tone: "neutral" },
  paid: { icon: BadgeCheck, tone: "good" },
  overdue: { icon: CircleAlert, tone: "bad" },
  today: { icon: AlarmClock, tone: "due" },
  soon: { icon: AlarmClock, tone: "due" },
  ok: { icon: CalendarCheck, tone: "info" },
}

/** How near the end of a purchase's payment term is. */
export function PaymentDueBadge({ status, className }: { status: PaymentDueStatus; className?: string }) {
  const { icon: Icon, tone } = DUE_LOOKS[status.tone]
  return (
    <Badge tone={tone} className={className} data-tone={status.tone}>
      <Icon aria-hidden />
      {status.label}
    </Badge>
  )
}
