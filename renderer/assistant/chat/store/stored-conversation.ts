import { z } from "zod"
import { parseCard } from "../../cards/ai-card.ts"
import { parseAttachmentList } from "../attachments/ai-attachment.ts"
import type { ChatConversation } from "./conversation.ts"

const STORAGE_VERSION = 1
const MAX_STORED_MESSAGES = 50

/** Keeps the readable entries of a list; what is no list counts as missing. */
const listOf = <Entry>(read: (entry: unknown) => Entry | undefined) =>
  z
    .array(z.unknown())
    .transform((entries) => entries.flatMap((entry) => read(entry) ?? []))
    .optional()
    .catch(undefined)

const toolTrace = z.object({
  name: z.string(),
  label: z.string(),
  // None is running any more when it is read back.
  status: z.enum(["done", "error"]).catch("done"),
})

const message = z
  .object({
    id: z.string(),
    role: z.enum(["user", "assistant"]),
    content: z.string(),
    created_at: z.number(),
    is_error: z.literal(true).optional().catch(undefined),
    notice: z.string().optional().catch(undefined),
    tools: listOf((entry) => toolTrace.safeParse(entry).data),
    cards: listOf(parseCard),
    attachments: z.unknown().transform(parseAttachmentList).optional(),
  })
  .transform(({ attachments, ...kept }) =>
    kept.role === "user" && attachments ? { ...kept, attachments } : kept,
  )

const conversation = z.object({
  id: z.string(),
  title: z.string(),
  created_at: z.number(),
  updated_at: z.number(),
  messages: z
    .array(z.unknown())
    .transform((entries) =>
      entries.flatMap((entry) => message.safeParse(entry).data ?? []).slice(-MAX_STORED_MESSAGES),
    ),
})

const record = z.object({ version: z.literal(STORAGE_VERSION), owner: z.string(), conversation })

/** Only what can be read back is stored, and only for the person whose conversation it is. */
export function serializeState(current: ChatConversation | null, owner: string): string {
  const kept = conversation.safeParse(current).data
  return JSON.stringify({
    version: STORAGE_VERSION,
    owner,
    conversation: kept?.messages.length ? kept : null,
  })
}

/** Gives null for another person's conversation, and for whatever this version did not write. */
export function parseStoredState(stored: string | null, owner: string): ChatConversation | null {
  try {
    const read = record.safeParse(JSON.parse(stored ?? "null")).data
    return read?.owner === owner && read.conversation.messages.length ? read.conversation : null
  } catch {
    return null
  }
}
