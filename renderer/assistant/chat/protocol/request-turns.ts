import { MAX_ATTACHMENTS_PER_MESSAGE } from "../attachments/ai-attachment.ts"
import type { ChatMessage } from "../store/conversation.ts"

export interface ChatTurn {
  role: ChatMessage["role"]
  content: string
  attachment_ids?: string[]
}

/** Cards are not sent back. An answer that was nothing else still has to stand between two questions. */
const CARD_ONLY_TURN = "(Te mostré una tarjeta con el detalle de la operación.)"
const PURCHASE_CARD_ONLY_TURN = "(Te mostré una tarjeta con el detalle de la compra.)"

export function turnContent({ role, content, cards = [] }: ChatMessage): string {
  const said = content.trim()
  if (said || role === "user" || cards.length === 0) return said
  return cards.some(({ kind }) => kind === "purchase_preview" || kind === "purchase_created")
    ? PURCHASE_CARD_ONLY_TURN
    : CARD_ONLY_TURN
}

/** The whole conversation goes with every question; what failed is left out. */
export const toRequestTurns = (messages: ChatMessage[]): ChatTurn[] =>
  messages
    .filter(({ is_error }) => !is_error)
    .map((message): ChatTurn => {
      const { role, attachments = [] } = message
      const ids = role === "user" ? attachments.slice(0, MAX_ATTACHMENTS_PER_MESSAGE).map(({ id }) => id) : []
      return { role, content: turnContent(message), ...(ids.length && { attachment_ids: ids }) }
    })
    .filter(({ content, attachment_ids }) => content || attachment_ids)
