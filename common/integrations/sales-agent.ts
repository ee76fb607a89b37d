/** How the sales agent presents itself and sells, as the cloud service keeps it. Anything may be missing. */
export interface SalesAgentSettings {
  bot_name?: string | null
  personality?: string | null
  stock_policy?: string | null
  greeting_style?: string | null
  selling_style?: string | null
  closing_style?: string | null
  payment_methods?: string[] | null
  payment_instructions?: string | null
  delivery_modes?: string[] | null
  pickup_address?: string | null
  /** How many messages without sense in a row it answers; 0 for any number. */
  off_topic_limit?: number | null
}

/** The agent on Telegram. Its token is never given out. */
export interface SalesBotConfig {
  enabled: boolean
  /** The chat that hears of every order that the agent closes. */
  owner_chat_id: string | null
  has_token: boolean
  bot_username: string | null
}

/** The agent on the linked WhatsApp number. */
export interface WhatsappBotConfig {
  enabled: boolean
  /** The number, in digits, that hears of every order that the agent closes. */
  owner_chat_id: string | null
}

export interface TokenVerdict {
  valid: boolean
  bot_username?: string | null
}
