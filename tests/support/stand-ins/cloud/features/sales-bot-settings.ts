/*
 * Serves the owner's settings for the sales agent and its Telegram and WhatsApp channels, all held
 * in one `state` object. Bodies are checked by `strictly` before they replace or update that
 * state, so a refused one changes nothing. The Telegram token is stored but never sent back:
 * answers say only whether there is one and which bot it belongs to.
 */
import { z } from "zod"
import type {
  SalesAgentSettings,
  SalesBotConfig,
  TokenVerdict,
  WhatsappBotConfig,
} from "../../../../../common/integrations/sales-agent.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"
import salesBot from "./sales-bot.ts"

const OWNER = { access: "owner" } as const
/**
 * Accepts words parted by single spaces, or nothing at all. "a b" passes, while a double space, a
 * line break or a space at either end does not.
 */
const oneLine = (max: number) =>
  z
    .string()
    .max(max)
    .regex(/^(\S+( \S+)*)?$/)

const profile = {
  bot_name: z.string().trim().min(1).max(60),
  personality: z.enum(["amable_profesional", "directo_comercial", "formal_corporativo"]),
  stock_policy: z.enum(["inform", "offer_always"]),
  greeting_style: oneLine(500),
  selling_style: oneLine(500),
  closing_style: oneLine(500),
  payment_methods: z.array(z.enum(["cash", "bank_transfer", "debit_card", "credit_card"])).min(1),
  payment_instructions: oneLine(300),
  delivery_modes: z.array(z.enum(["pickup", "delivery"])).min(1),
  pickup_address: oneLine(250),
  off_topic_limit: z.int().min(0).max(10),
}

/** Who the sales agent is, and the channels where it answers. */
export default function salesBotSettings(cloud: Cloud) {
  const state = {
    settings: {} as SalesAgentSettings,
    telegram: { enabled: false, owner_chat_id: null as string | null, token: "" },
    whatsapp: { enabled: false, owner_chat_id: null } as WhatsappBotConfig,
    /** The bots that Telegram knows, by their tokens. */
    bots: { "123456789:AAH4k-laurel": "laurel_bot" } as Record<string, string>,
    // Sets only two of the fields, which works because it bypasses the check. Saving through the
    // route requires the whole profile.
    addSamples() {
      cloud.feature(salesBot).isEnabled = true
      state.settings = { bot_name: "Valentina", greeting_style: "Saluda breve y pregunta qué necesita." }
    },
  }
  // A token that matches no known bot still gives `has_token` true, with a null username.
  const telegram = (): SalesBotConfig => {
    const { token, ...config } = state.telegram
    return { ...config, has_token: token !== "", bot_username: state.bots[token] ?? null }
  }

  cloud.route("GET /sales-bot/settings", () => state.settings, OWNER)
  cloud.route("PUT /sales-bot/settings", ({ body }) => (state.settings = strictly(body, profile)), OWNER)
  cloud.route("GET /sales-bot/config", telegram, OWNER)
  cloud.route(
    "PUT /sales-bot/config",
    ({ body }) => {
      // Leaving the token out keeps the stored one, because `Object.assign` touches only the keys
      // it is given. Empty text is refused, so it cannot be used to clear the token.
      const change = { enabled: z.boolean(), owner_chat_id: z.string(), token: z.string().min(1).optional() }
      Object.assign(state.telegram, strictly(body, change))
      return telegram()
    },
    OWNER,
  )
  cloud.route(
    "POST /sales-bot/validate-token",
    ({ body }): TokenVerdict => {
      // Only looks the token up. Nothing is stored until the configuration is saved.
      const bot_username = state.bots[strictly(body, { token: z.string() }).token]
      return { valid: bot_username !== undefined, bot_username }
    },
    OWNER,
  )
  cloud.route("GET /sales-bot/whatsapp/config", () => state.whatsapp, OWNER)
  // The whole object is replaced, so both fields are required. The chat id may be empty but
  // otherwise holds only digits.
  cloud.route(
    "PUT /sales-bot/whatsapp/config",
    ({ body }) =>
      (state.whatsapp = strictly(body, { enabled: z.boolean(), owner_chat_id: z.string().regex(/^\d*$/) })),
    OWNER,
  )
  return state
}
