/*
 * Turns one frame of the stream into a typed event, checking each field by hand, since the data
 * comes from outside. `parseStreamFrame` reads the JSON first and then chooses by the event's
 * name; a name without a case gives nothing, just as unreadable data does. Nothing here throws on
 * malformed JSON, so one bad frame does not stop the rest.
 */
import { type AiCard, parseCard } from "../../cards/ai-card.ts"
import type { ChatToolTrace } from "../store/conversation.ts"
import { type AiCredits, parseCredits } from "./credits.ts"
import type { SseFrame } from "./event-frames.ts"

/** What an answer is made of, in the order in which it arrives. */
export type AiStreamEvent =
  | { type: "delta"; text: string }
  | ({ type: "tool" } & ChatToolTrace)
  | { type: "credits"; credits: AiCredits }
  | { type: "card"; card: AiCard }
  | { type: "done"; notice?: string }
  /** `isRefused` means that the question has done nothing. */
  | { type: "error"; message: string; isRefused?: boolean }

const FAILED = "Ocurrió un error al generar la respuesta."

const textOf = (value: unknown) => (typeof value === "string" ? value : undefined)

function readRecord(json: string): Record<string, unknown> | undefined {
  try {
    const value = JSON.parse(json)
    // `typeof null` is "object" too, hence the fallback to undefined. An array also passes, but
    // has none of the named fields.
    return typeof value === "object" ? (value ?? undefined) : undefined
  } catch {
    return undefined
  }
}

/** Gives nothing for a frame that this version can't read: the answer goes on without it. */
export function parseStreamFrame({ event, data }: SseFrame): AiStreamEvent | undefined {
  const sent = readRecord(data)
  if (!sent) return undefined
  switch (event) {
    case "delta": {
      const text = textOf(sent.text)
      // Only an empty text is dropped. A single space is kept, as it may separate two words.
      return text ? { type: "delta", text } : undefined
    }
    case "tool": {
      const name = textOf(sent.name)
      if (name === undefined) return undefined
      // Any other status counts as "done", so that a tool isn't shown as running because of an
      // unknown word.
      const status = sent.status === "running" || sent.status === "error" ? sent.status : "done"
      return { type: "tool", name, label: textOf(sent.label) ?? name, status }
    }
    case "credits": {
      const credits = parseCredits(sent)
      return credits ? { type: "credits", credits } : undefined
    }
    case "card": {
      const card = parseCard(sent.card)
      return card ? { type: "card", card } : undefined
    }
    case "done":
      return { type: "done", notice: textOf(sent.notice) }
    case "error": {
      const message = textOf(sent.message)
      // Trimming only tests for blankness; the message itself is passed on as it came.
      return { type: "error", message: message?.trim() ? message : FAILED }
    }
  }
}
