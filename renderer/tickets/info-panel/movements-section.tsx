/*
 * Lists a ticket's payments and the money moved by its notes, followed by their totals. The
 * figures arrive ready from `movementsOf`; this code chooses what to show and passes the caller's
 * delete handler on to `PaymentRow`. Payments come first and note movements after them, without
 * merging the two by date.
 */
import { Calculator, History, Landmark, Minus, Plus, Wallet } from "lucide-react"
import { formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import { EntryHead } from "../../shell/documents/entry-head.tsx"
import { Badge, type Tone } from "../../shell/kit/badge.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { CollapsibleSection } from "../../shell/kit/sections/collapsible-section.tsx"
import type { movementsOf, NoteMovement } from "./movements.ts"
import { type DeletePayment, PaymentRow } from "./payment-row.tsx"
import { WhenAndWho } from "./when-and-who.tsx"

export interface PaymentDeletion {
  /**
   * Also changes the hint below the list: someone who may not delete is told to ask the owner.
   */
  canDeletePayments: boolean
  onDeletePayment: DeletePayment
}

export function MovementsSection({
  payments,
  noteMovements,
  totalPayments,
  totalCharges,
  totalRefunds,
  totalPaid,
  count,
  isOnCredit,
  canDeletePayments,
  onDeletePayment,
}: ReturnType<typeof movementsOf> & PaymentDeletion & { isOnCredit: boolean }) {
  // "Abonar" takes no advance: one that was deleted can't be charged again.
  const canPayAnew =
    totalPaid > 0 && payments.some(({ isVoided, paymentMethod }) => !isVoided && paymentMethod !== "ADVANCE")
  // The hint needs a consolidated total above 0 and at least one standing payment that isn't an
  // advance: a sale whose one payment is voided, or is an advance, gets no hint. In the totals,
  // payments, charges and refunds of 0 lose their row, while the consolidated total stays even at
  // 0.
  return (
    <CollapsibleSection
      grouped
      title="Abonos y movimientos"
      subtitle={count ? formatCount(count, "registrado", "registrados") : "Sin movimientos registrados"}
      icon={History}
      iconTone="good"
      trailing={count > 0 && <Badge>{count}</Badge>}
    >
      {count === 0 ? (
        <p className="quiet px-1 text-sm">Los pagos y movimientos aparecerán aquí cuando se registren.</p>
      ) : (
        <>
          <ul>
            {payments.map((payment) => (
              <PaymentRow
                key={payment.id}
                payment={payment}
                canDelete={canDeletePayments}
                isOnCredit={isOnCredit}
                onDelete={onDeletePayment}
              />
            ))}
            {noteMovements.map((movement) => (
              <NoteMovementRow key={movement.id} movement={movement} />
            ))}
          </ul>
          {canPayAnew && (
            <p className="quiet px-1 py-2 text-xs">
              ¿Pagó de otra forma?{" "}
              {canDeletePayments ? "Elimina el pago" : "Pídele al propietario que elimine el pago aquí"}, y
              que lo cobre de nuevo con «Abonar» quien tiene la plata.
            </p>
          )}
          <dl className="amount-list">
            {totalPayments > 0 && (
              <TotalRow label="Pagos realizados" value={`+${formatCurrency(totalPayments)}`} />
            )}
            {totalCharges > 0 && (
              <TotalRow label="Cobros adicionales" value={`+${formatCurrency(totalCharges)}`} tone="good" />
            )}
            {totalRefunds > 0 && (
              <TotalRow label="Devoluciones" value={`-${formatCurrency(totalRefunds)}`} tone="bad" />
            )}
            <TotalRow label="Total consolidado" value={formatCurrency(totalPaid)} tone="good" />
          </dl>
        </>
      )}
    </CollapsibleSection>
  )
}

/**
 * Without a tone the amount keeps the plain money style, and no `is-` class is added.
 */
const TotalRow = ({ label, value, tone }: { label: string; value: string; tone?: Tone }) => (
  <div>
    <dt>{label}</dt>
    <dd className={joinClasses("money", tone && `is-${tone}`)}>{value}</dd>
  </div>
)

/**
 * Amounts get their sign from here, by the movement's type: a refund of 30 is shown with a minus
 * and a charge of 30 with a plus.
 */
const MOVEMENTS = {
  refund: { title: "Devolución", way: "Devuelto a", sign: "-", icon: Minus, tone: "bad" },
  charge: { title: "Cobro adicional", way: "Cobrado en", sign: "+", icon: Plus, tone: "good" },
} as const

const SOURCE_ICONS = { wallet: Wallet, bank: Landmark, cash_register: Calculator }

function NoteMovementRow({ movement }: { movement: NoteMovement }) {
  const { title, way, sign, icon, tone } = MOVEMENTS[movement.type]
  // A source type outside the three in the table gets the till's icon; without the fallback React
  // would be given undefined as a component and fail to render the row.
  const SourceIcon = SOURCE_ICONS[movement.source.type] ?? SOURCE_ICONS.cash_register
  return (
    <li className="ticket-entry">
      <EntryHead icon={icon} tone={tone} title={`${title} · ${movement.noteNumber}`}>
        <small>
          <SourceIcon aria-hidden />
          {way}: {movement.source.name}
        </small>
        <WhenAndWho {...movement} />
      </EntryHead>
      <b className={`money is-${tone}`}>{sign + formatCurrency(movement.amount)}</b>
    </li>
  )
}
