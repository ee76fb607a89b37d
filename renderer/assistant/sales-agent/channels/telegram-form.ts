/*
 * Checks the Telegram form and turns it into the change to send, with its texts trimmed.
 */
import type { TelegramChange } from "../sales-agent-records.ts"

interface TelegramForm {
  owner_chat_id: string
  /** A new one; the stored one is never shown. */
  token: string
  enabled: boolean
}

export function validateSalesBotForm(
  form: TelegramForm,
  { hasSavedToken }: { hasSavedToken: boolean },
): { payload: TelegramChange } | { errors: { token: string } } {
  const token = form.token.trim()
  // A stored token is enough to activate the bot; a disabled one may be saved without any.
  if (form.enabled && !hasSavedToken && !token) {
    return { errors: { token: "Para activar el bot primero pega el token de Telegram." } }
  }
  return {
    payload: { enabled: form.enabled, owner_chat_id: form.owner_chat_id.trim(), ...(token && { token }) },
  }
}
