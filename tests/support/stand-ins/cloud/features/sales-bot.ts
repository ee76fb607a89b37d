/*
 * Answers the sales agent's requests from a shared `state`: whether it is enabled, what it
 * replies, and a record of what it was asked and which chats were taken over.
 */
import { z } from "zod"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

const question = {
  chat_id: z.string(),
  text: z.string(),
  message_id: z.string(),
  sender_name: z.string().optional(),
  business_phone: z.string().optional(),
  customer_phone: z.string().optional(),
  audio_base64: z.string().optional(),
  audio_mime_type: z.string().optional(),
}

/** The sales agent that answers a business's WhatsApp chats. */
export default function salesBot(cloud: Cloud) {
  const state = {
    /** Only some businesses have it. */
    isEnabled: false,
    answer: { reply: "Con gusto." } as unknown,
    asked: [] as Record<string, unknown>[],
    takenOver: [] as string[],
  }
  cloud.route("GET /sales-bot/access", () => ({ enabled: state.isEnabled }))
  // The question is checked before it is recorded, so a refused body leaves no trace in `asked`.
  // The reply is whatever `answer` holds at that moment, whatever the question.
  cloud.route("POST /sales-bot/whatsapp-web/reply", ({ body }) => {
    state.asked.push(strictly(body, question))
    return state.answer
  })
  cloud.route("POST /sales-bot/whatsapp-web/takeover", ({ body }) => {
    state.takenOver.push(strictly(body, { chat_id: z.string() }).chat_id)
  })
  return state
}
