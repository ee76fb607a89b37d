/*
 * Decides whether a customer can be greeted, and if not, why; it also parts a chat line into bold
 * and plain pieces and puts a past moment into words. Nothing here is stored or fetched: the facts
 * are handed in, and only `timeAgo` reads the clock, when it is given no `now`.
 */
import { DEFAULT_LOCALE } from "../../../../common/formats/numbers.ts"
import type { FollowUpAvailability } from "../../../../common/integrations/follow-ups.ts"
import { digitsOf } from "../../../shell/sales-agent/agent-customer.ts"

export interface FollowUpCapability {
  /** Whether the signed-in user may greet customers at all. */
  visible: boolean
  availabilityLoading: boolean
  /** Null until it is known, and after a failed check. */
  availability: FollowUpAvailability | null
  whatsappConnected: boolean
}

interface Blocked {
  reason: string
  /** The same in a few words. */
  short: string
}

export type FollowUpButtonState = { kind: "hidden" | "checking" | "ready" } | ({ kind: "blocked" } & Blocked)

/**
 * Keyed by the reasons of the type, so a reason added there won't compile until it has its texts
 * here.
 */
const UNAVAILABLE_COPY: Record<NonNullable<FollowUpAvailability["reason"]>, Blocked> = {
  agent_not_ready: {
    reason: "El agente no está disponible en este momento. Intenta más tarde.",
    short: "Agente no disponible",
  },
  whatsapp_disabled: {
    reason:
      "Activa el agente en WhatsApp (Configuraciones → Asistente de ventas) para que atienda la respuesta del cliente.",
    short: "Activa el agente en WhatsApp",
  },
}

const UNCHECKED: Blocked = {
  reason: "No se pudo verificar el agente. Intenta de nuevo.",
  short: "No se pudo verificar el agente",
}
const UNLINKED: Blocked = {
  reason: "Conecta el WhatsApp del negocio en Configuraciones → WhatsApp para enviar el saludo.",
  short: "Conecta WhatsApp",
}
const NO_PHONE: Blocked = { reason: "Este cliente no tiene un teléfono registrado.", short: "Sin teléfono" }

/**
 * "60-12-34" has six digits and is blocked; "601 234 5" has seven and passes.
 */
const FEWEST_DIGITS = 7

/**
 * The first obstacle found wins, so the order of the checks is the order in which they are
 * reported: with WhatsApp unlinked and no phone, the user is told to connect WhatsApp.
 */
export function followUpButtonState(
  { visible, availabilityLoading, availability, whatsappConnected }: FollowUpCapability,
  { phone }: { phone: string | null },
): FollowUpButtonState {
  const blocked = (why: Blocked): FollowUpButtonState => ({ kind: "blocked", ...why })
  if (!visible) return { kind: "hidden" }
  if (availabilityLoading) return { kind: "checking" }
  // Loading is over by now, so null means that the check failed.
  if (!availability) return blocked(UNCHECKED)
  if (!availability.enabled) {
    // With no reason given, the lookup finds nothing and the general text is used.
    return blocked(UNAVAILABLE_COPY[availability.reason!] ?? UNAVAILABLE_COPY.agent_not_ready)
  }
  if (!whatsappConnected) return blocked(UNLINKED)
  if (digitsOf(phone).length < FEWEST_DIGITS) return blocked(NO_PHONE)
  return { kind: "ready" }
}

/** A line of a chat message, parted where WhatsApp turns bold on and off. */
export const whatsappSegments = (line: string): { text: string; isBold: boolean }[] =>
  line
    .split(/(\*[^*\n]+\*)/)
    .filter(Boolean)
    .map((text) =>
      text.length > 2 && text.startsWith("*") && text.endsWith("*")
        ? { text: text.slice(1, -1), isBold: true }
        : { text, isBold: false },
    )

const AGO = new Intl.RelativeTimeFormat(DEFAULT_LOCALE)
const MINUTE_MS = 60_000
/**
 * Lengths in minutes, longest first, because the search takes the first one that fits.
 */
const UNITS = [
  ["year", 365 * 24 * 60],
  ["month", 30 * 24 * 60],
  ["day", 24 * 60],
  ["hour", 60],
  ["minute", 1],
] as const

/** "hace 3 días" */
export function timeAgo(moment: string, now = Date.now()): string {
  // Three days and one hour are 4380 minutes; divided by 1440 and rounded down, that is 3 days.
  const minutes = Math.floor((now - Date.parse(moment)) / MINUTE_MS)
  const unit = UNITS.find(([, length]) => minutes >= length)
  // No unit fits below one minute, for a moment still to come or for a date that can't be parsed.
  return unit ? AGO.format(-Math.floor(minutes / unit[1]), unit[0]) : "hace un momento"
}
