/*
 * Provides the frame of an action that waits for a yes, with the party and warnings that go inside
 * it. The caller decides the status, including whether the clock has run out, and one table turns
 * that status into the badge and the look of the card. The body comes in as children, so orders,
 * purchases and money movements share the same frame.
 */
import { type LucideIcon, TriangleAlert } from "lucide-react"
import type { ReactNode } from "react"
import { Badge, type Tone } from "../../shell/kit/badge.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import type { PreviewStatus } from "./ai-card.ts"

/** "expired" is never stored: the clock alone decides it. */
type ShownStatus = PreviewStatus | "expired"

/**
 * `isPast` marks previews that can no longer be confirmed by adding the class `past`. A confirmed
 * one is settled too, but keeps its normal look.
 */
const STATUS_BADGES: Record<ShownStatus, { label: string; tone: Tone; isPast: boolean }> = {
  pending: { label: "Por confirmar", tone: "due", isPast: false },
  confirmed: { label: "Confirmada", tone: "good", isPast: false },
  superseded: { label: "Reemplazada", tone: "neutral", isPast: true },
  expired: { label: "Vencida", tone: "neutral", isPast: true },
}

/** An action that the assistant has prepared. It is confirmed in the chat, as the footer says while it waits. */
export function PreviewCard({
  ariaLabel,
  icon: Icon,
  title,
  subtitle,
  status,
  footer,
  children,
}: {
  ariaLabel: string
  icon: LucideIcon
  title: string
  subtitle: string
  status: ShownStatus
  /**
   * Drawn for "pending" alone, so callers can pass it whatever the status is.
   */
  footer: ReactNode
  children: ReactNode
}) {
  const { label, tone, isPast } = STATUS_BADGES[status]
  return (
    <article className={joinClasses("action-card", isPast && "past")} aria-label={ariaLabel}>
      <header>
        <i className="tile info">
          <Icon aria-hidden />
        </i>
        <div className="min-w-0 flex-1">
          <strong>{title}</strong>
          <p>{subtitle}</p>
        </div>
        <Badge tone={tone}>{label}</Badge>
      </header>
      {children}
      {status === "pending" && <footer>{footer}</footer>}
    </article>
  )
}

/** Whom an order or a purchase is for. */
export const CardParty = ({
  icon: Icon,
  label,
  name,
  note,
}: {
  icon: LucideIcon
  label: string
  name: string
  /**
   * Null, missing or empty leaves out the dot as well.
   */
  note?: string | null
}) => (
  <p className="party">
    <Icon aria-hidden />
    <span>
      {label} <b>{name}</b> {note && <small>· {note}</small>}
    </span>
  </p>
)

/**
 * An empty list yields `false`, which React draws as nothing, so callers need no check of their
 * own.
 */
export const CardWarnings = ({ warnings }: { warnings: string[] }) =>
  warnings.length > 0 && (
    <ul className="warnings">
      {warnings.map((warning, index) => (
        <li key={index}>
          <TriangleAlert aria-hidden />
          <span>{warning}</span>
        </li>
      ))}
    </ul>
  )
