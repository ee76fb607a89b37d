/*
 * Follows the cards of a conversation as new ones arrive, and checks when a preview's deadline is
 * over. Each step feeds the messages returned by applyCard into the next, so the order of the
 * steps matters.
 */
import { expect, test } from "vitest"
import * as sent from "../../../tests/support/fixtures/assistant-cards.ts"
import { type AiCard, parseCard } from "./ai-card.ts"
import { applyCard, isPreviewExpired } from "./card-lifecycle.ts"

const { salePreview, saleCreated, transferPreview, transferDone, purchasePreview } = sent

interface Message {
  id: string
  cards?: AiCard[]
}
const answer = (messages: Message[], id: string, card: object) =>
  applyCard([...messages, { id }], id, parseCard(card)!)
/**
 * Reduces each message to one word per card: its status if it has one, otherwise its kind.
 */
const looks = (messages: Message[]) =>
  messages.map(({ cards = [] }) => cards.map((card) => ("status" in card ? card.status : card.kind)))

test("a newer preview replaces the one that waits, and a result confirms only its own", () => {
  let messages: Message[] = [{ id: "question" }]
  messages = answer(messages, "a", salePreview)
  messages = applyCard(messages, "a", parseCard(transferPreview)!)
  expect(looks(messages)).toEqual([[], ["superseded", "pending"]])

  // The sale result leaves the waiting transfer pending, and the sale preview that was already
  // replaced stays superseded.
  messages = answer(messages, "b", saleCreated)
  expect(looks(messages)).toEqual([[], ["superseded", "pending"], ["sale_created"]])

  const before = messages
  messages = answer(messages, "c", transferDone)
  expect(looks(messages)).toEqual([[], ["superseded", "confirmed"], ["sale_created"], ["treasury_done"]])
  // Bubbles that did not change are not drawn again.
  expect(messages[0]).toBe(before[0])
  expect(messages[2]).toBe(before[2])

  messages = answer(messages, "d", purchasePreview)
  // No message has the id "gone", yet the purchase that was waiting is still superseded.
  expect(looks(applyCard(messages, "gone", parseCard(salePreview)!)).at(-1)).toEqual(["superseded"])
})

test("a deadline is over from its very moment, and one that cannot be read never", () => {
  const deadline = "2025-09-05T18:30:00-05:00"
  // Months count from 0, so 8 is September; 18:30 at five hours behind UTC is 23:30.
  const moment = Date.UTC(2025, 8, 5, 23, 30)
  expect([moment - 1, moment].map((now) => isPreviewExpired(deadline, now))).toEqual([false, true])
  expect(isPreviewExpired("pronto", moment)).toBe(false)
})
