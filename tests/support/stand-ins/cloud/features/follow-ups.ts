/*
 * Drafts greetings for customers and records those that were sent. A draft takes the customer from
 * the database and the rest from `state`, and stores nothing. Recording a message replaces the
 * customer's earlier one, and the route for the last follow-ups reads from that list.
 */
import { z } from "zod"
import { notFound } from "../../../../../common/business-error.ts"
import type {
  FollowUpAvailability,
  FollowUpDraft,
  FollowUpRecord,
  LastFollowUp,
} from "../../../../../common/integrations/follow-ups.ts"
import { PERMISSION_KEYS } from "../../../../../common/permission-keys.ts"
import { getDataSource } from "../../../../../main/database/data-source.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

/**
 * Asks for the whole of `PERMISSION_KEYS`; having some of them isn't enough.
 */
const MANAGERS = { access: { allOf: PERMISSION_KEYS } }
const ids = z.array(z.int())

/** The greetings that the sales agent writes for customers who have not come for a while. */
export default function followUps(cloud: Cloud) {
  const state = {
    availability: { enabled: true } as FollowUpAvailability,
    /** What the agent has to say, beside the greeting itself. */
    grounds: { recalled: [], suggested: [], analyzed_sales: 0, is_fallback: false } as Omit<
      FollowUpDraft,
      "customer" | "message"
    >,
    sent: [] as (FollowUpRecord & LastFollowUp)[],
  }

  cloud.route("GET /sales-bot/follow-ups/availability", () => state.availability, MANAGERS)
  cloud.route(
    "GET /sales-bot/follow-ups/last",
    () => state.sent.map(({ customer_id, sent_at }) => ({ customer_id, sent_at })),
    MANAGERS,
  )
  cloud.route(
    "POST /sales-bot/follow-ups/draft",
    async ({ body }): Promise<FollowUpDraft> => {
      const { customer_id, previous_messages } = strictly(body, {
        customer_id: z.int(),
        previous_messages: z.array(z.string().min(1)),
      })
      const { name, phone } = await getDataSource()
        .selectFrom("customers")
        .select(["name", "phone"])
        .where("id", "=", customer_id)
        .executeTakeFirstOrThrow(() => notFound("Cliente no encontrado"))
      const greetings = ["Hola", "Buen día", "¡Qué gusto saludarte"]
      // Each earlier message moves on to the next greeting, so that a new draft differs from the
      // one before: none gives "Hola", one "Buen día", and three start again at "Hola".
      const greeting = greetings[previous_messages.length % greetings.length]
      return {
        customer: { phone: phone ?? "" },
        message: `${greeting}, *${name}*.\n\nHace días no te vemos.\nTe esperamos.`,
        ...state.grounds,
      }
    },
    MANAGERS,
  )
  cloud.route(
    "POST /sales-bot/follow-ups",
    ({ body }) => {
      // `phone` may be empty, since the draft gives an empty one for a customer who has none. The
      // message and the chat may not.
      const record = strictly(body, {
        ...{
          customer_id: z.int(),
          message: z.string().min(1),
          chat_id: z.string().min(1),
          phone: z.string(),
        },
        ...{ recalled_product_ids: ids, suggested_product_ids: ids },
      })
      // Keeps one record for each customer, with the latest sent at the end. The list is replaced
      // here, so read it through `state.sent`; a reference taken earlier would miss later
      // messages.
      state.sent = state.sent.filter(({ customer_id }) => customer_id !== record.customer_id)
      state.sent.push({ ...record, sent_at: new Date().toISOString() })
    },
    { ...MANAGERS, status: 201 },
  )
  return state
}
