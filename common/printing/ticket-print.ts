/** The kinds of ticket that can have room for handwriting, as screens list them. */
export const TICKET_PRINT_TICKET_TYPES = ["SALE", "ORDER", "CREDIT"] as const

export type PrintTicketType = (typeof TICKET_PRINT_TICKET_TYPES)[number]

/** Room on a printed ticket for remarks and a signature. Without a list of kinds every ticket has it. */
export interface TicketPrintSettings {
  observations_enabled: boolean
  observations_ticket_types?: PrintTicketType[]
  signature_enabled: boolean
  signature_ticket_types?: PrintTicketType[]
}
