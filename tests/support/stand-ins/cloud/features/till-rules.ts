/*
 * Holds two groups of settings in memory and serves each through its own read and write routes.
 * Writes check the body strictly and then merge it into the shared object, so that fields not sent
 * keep their values.
 */
import { z } from "zod"
import type { TurnSettings } from "../../../../../common/access/app-settings.ts"
import {
  TICKET_PRINT_TICKET_TYPES,
  type TicketPrintSettings,
} from "../../../../../common/printing/ticket-print.ts"
import { Refusal } from "../../refusal.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

/**
 * An empty list is refused, as is a kind outside the known ones.
 */
const kinds = z.array(z.enum(TICKET_PRINT_TICKET_TYPES)).min(1)

/** The turns by which a restaurant calls its orders, and the room for handwriting on its tickets. */
export default function tillRules(cloud: Cloud) {
  const state: { turns: TurnSettings; print: TicketPrintSettings } = {
    turns: { enabled: false, max: 99, counter: 0 },
    print: { observations_enabled: false, signature_enabled: false },
  }
  const managers = { access: "canAccessSettings" } as const

  cloud.route("GET /app-settings/turnos", () => state.turns)
  // The counter is not accepted here, so it outlives a change of the other two and goes back to 0
  // through the reset below.
  cloud.route(
    "PUT /app-settings/turnos",
    ({ body }) =>
      Object.assign(state.turns, strictly(body, { enabled: z.boolean(), max: z.int().min(1).max(99) })),
    managers,
  )
  cloud.route("POST /app-settings/turnos/reset", () => Object.assign(state.turns, { counter: 0 }), managers)

  cloud.route("GET /app-settings/ticket-print", () => state.print)
  cloud.route(
    "PUT /app-settings/ticket-print",
    ({ body }) => {
      // Every field below is optional, so without this count an empty body would pass and change
      // nothing.
      if (Object.keys(body).length !== 1) throw new Refusal(400, "Se espera un solo campo")
      return Object.assign(
        state.print,
        strictly(body, {
          observations_enabled: z.boolean().optional(),
          observations_ticket_types: kinds.optional(),
          signature_enabled: z.boolean().optional(),
          signature_ticket_types: kinds.optional(),
        }),
      )
    },
    managers,
  )
  return state
}
