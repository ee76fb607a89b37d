/*
 * Works out which ticket types remain selected after a press on a chip, and how a saved change is
 * told in Spanish. Selection and wording both walk ALL_TICKET_TYPES, so the order of pressing does
 * not show in the sentence.
 */
import {
  type PrintTicketType,
  TICKET_PRINT_TICKET_TYPES,
  type TicketPrintSettings,
} from "../../../common/printing/ticket-print.ts"

export const ALL_TICKET_TYPES: PrintTicketType[] = [...TICKET_PRINT_TICKET_TYPES]

export const TICKET_TYPE_LABELS: Record<PrintTicketType, string> = {
  SALE: "Ventas",
  ORDER: "Pedidos",
  CREDIT: "Créditos",
}

export type PrintSpace = "observations" | "signature"

const SPACE_LABELS: Record<PrintSpace, string> = {
  observations: "El espacio para observaciones",
  signature: "La línea para la firma",
}

const inWords = new Intl.ListFormat("es-CO")

export const isEveryType = (types: PrintTicketType[]) =>
  ALL_TICKET_TYPES.every((type) => types.includes(type))

/** Under "Todos" a kind is chosen alone; otherwise it joins or leaves, and the last one stays. */
export function nextTicketTypes(types: PrintTicketType[], pressed: PrintTicketType): PrintTicketType[] {
  if (isEveryType(types)) return [pressed]
  // Keeps a type when exactly one of the two holds: it was selected, or it is the one pressed.
  // From CREDIT, pressing SALE gives SALE, CREDIT in the fixed order; pressing CREDIT gives an
  // empty list, and the next line then keeps the old one.
  const next = ALL_TICKET_TYPES.filter((type) => types.includes(type) !== (type === pressed))
  return next.length > 0 ? next : types
}

export const describeTicketTypes = (types: PrintTicketType[]) =>
  isEveryType(types)
    ? "todos los tickets"
    : inWords.format(
        ALL_TICKET_TYPES.filter((type) => types.includes(type)).map((type) => TICKET_TYPE_LABELS[type]),
      )

/** What a saved change did, by the one field that it sent. */
export function buildTicketPrintToastTitle(change: Partial<TicketPrintSettings>): string {
  for (const space of ["observations", "signature"] as const) {
    // Undefined means that the field was not sent. False was sent and still needs its own
    // sentence, so a plain truth test would lose it.
    const isOn = change[`${space}_enabled`]
    if (isOn !== undefined)
      return `${SPACE_LABELS[space]} ${isOn ? "ahora" : "ya no"} se imprime en el ticket`
    const types = change[`${space}_ticket_types`]
    if (types) return `${SPACE_LABELS[space]} se imprimirá en ${describeTicketTypes(types)}`
  }
  return "Configuración de tickets guardada"
}
