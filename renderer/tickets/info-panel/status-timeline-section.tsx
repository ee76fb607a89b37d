/*
 * Draws a ticket's status events as a collapsible timeline, in the order in which they arrive. For
 * each event, TimelineItem asks getTimelineDescriptor for a label, icon and tone, then adds the
 * time, the author and the amount. The lookup tables hold all the wording, and loans override part
 * of it.
 */
import {
  Ban,
  Banknote,
  CalendarClock,
  CircleCheck,
  CircleDot,
  FileText,
  HandCoins,
  Hourglass,
  type LucideIcon,
} from "lucide-react"
import type { SaleStatusEventType } from "../../../common/enumerations.ts"
import { formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import type { SaleStatusEvent } from "../../../common/sales/status-event.ts"
import type { TicketKind } from "../../../common/sales/ticket-view.ts"
import { EntryHead } from "../../shell/documents/entry-head.tsx"
import { Badge, type Tone } from "../../shell/kit/badge.tsx"
import { CollapsibleSection } from "../../shell/kit/sections/collapsible-section.tsx"
import { WhenAndWho } from "./when-and-who.tsx"

interface Descriptor {
  label: string
  icon: LucideIcon
  tone: Tone
}

/**
 * The Record type makes the compiler demand an entry here for each new SaleStatusEventType.
 */
const DESCRIPTORS: Record<SaleStatusEventType, Descriptor> = {
  CREATED: { label: "Pedido creado", icon: FileText, tone: "neutral" },
  COLLECTED: { label: "Cobrado", icon: Banknote, tone: "good" },
  CREDIT_OPENED: { label: "Crédito abierto", icon: Hourglass, tone: "due" },
  INSTALLMENT: { label: "Abono recibido", icon: HandCoins, tone: "info" },
  PAID: { label: "Pagado por completo", icon: CircleCheck, tone: "good" },
  VOIDED: { label: "Anulado", icon: Ban, tone: "bad" },
}
/**
 * Only labels differ for a loan; the icon and tone still come from DESCRIPTORS.
 */
const LOAN_LABELS: Partial<Record<SaleStatusEventType, string>> = {
  CREATED: "Préstamo creado",
  VOIDED: "Préstamo anulado",
}
/** A newer server may know more kinds of event. */
const UNKNOWN: Descriptor = { label: "Cambio de estado", icon: CircleDot, tone: "neutral" }

function getTimelineDescriptor(eventType: SaleStatusEventType, ticketType: TicketKind): Descriptor {
  // The types say that a descriptor is always found, but the value is checked at run time too, so
  // an unlisted event still gets a row.
  const descriptor = DESCRIPTORS[eventType] ?? UNKNOWN
  // A loan's CREATED reads "Préstamo creado", while its PAID has no loan label and keeps "Pagado
  // por completo".
  return { ...descriptor, label: (ticketType === "LOAN" && LOAN_LABELS[eventType]) || descriptor.label }
}

export function StatusTimelineSection({
  events,
  ticketType,
}: {
  events: SaleStatusEvent[]
  ticketType: TicketKind
}) {
  return (
    <CollapsibleSection
      grouped
      title="Línea de tiempo"
      subtitle={formatCount(events.length, "estado registrado", "estados registrados")}
      icon={CalendarClock}
      iconTone="info"
      trailing={<Badge>{events.length}</Badge>}
    >
      <ol className="timeline">
        {events.map((event, position) => (
          <TimelineItem key={position} event={event} ticketType={ticketType} />
        ))}
      </ol>
    </CollapsibleSection>
  )
}

function TimelineItem({ event, ticketType }: { event: SaleStatusEvent; ticketType: TicketKind }) {
  const { label, icon, tone } = getTimelineDescriptor(event.eventType, ticketType)
  // The double negation matters: a bare 0 before && would be printed by React as "0". With it, an
  // amount of 0 or none shows nothing.
  return (
    <li className="ticket-entry">
      <EntryHead icon={icon} tone={tone} title={label}>
        <WhenAndWho {...event} />
      </EntryHead>
      {!!event.amount && <b className="money">{formatCurrency(event.amount)}</b>}
    </li>
  )
}
