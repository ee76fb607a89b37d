import type { AiCard, CardOf, PreviewStatus } from "./ai-card.ts"

type Preview = CardOf<"sale_preview" | "treasury_preview" | "purchase_preview">
type Result = Exclude<AiCard, Preview>

/** The preview that each result confirms. */
export const CONFIRMS: Record<Result["kind"], Preview["kind"]> = {
  sale_created: "sale_preview",
  treasury_done: "treasury_preview",
  purchase_created: "purchase_preview",
}

export const isPreview = (card: AiCard): card is Preview => !(card.kind in CONFIRMS)

/** What a newly arrived card makes of one that is shown already. Only a preview that still waits changes. */
function statusAfter(arrived: AiCard, shown: AiCard): PreviewStatus | undefined {
  if (!isPreview(shown) || shown.status !== "pending") return undefined
  if (isPreview(arrived)) return "superseded"
  return CONFIRMS[arrived.kind] === shown.kind ? "confirmed" : undefined
}

interface WithCards {
  id: string
  cards?: AiCard[]
}

/** Adds a card to its message and settles the previews of the whole conversation; other messages stay the same objects. */
export function applyCard<Message extends WithCards>(
  messages: Message[],
  messageId: string,
  card: AiCard,
): Message[] {
  return messages.map((message) => {
    const settled = message.cards?.map((shown) => {
      const status = statusAfter(card, shown)
      return status ? ({ ...shown, status } as AiCard) : shown
    })
    if (message.id === messageId) return { ...message, cards: [...(settled ?? []), card] }
    return settled?.some((shown, index) => shown !== message.cards?.[index])
      ? { ...message, cards: settled }
      : message
  })
}

/** Whether the time to confirm a purchase is over. */
export const isPreviewExpired = (expires_at: string, now = Date.now()) => Date.parse(expires_at) <= now
