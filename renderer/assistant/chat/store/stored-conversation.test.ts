/*
 * Exercises reading back, writing and titling of conversations. A valid record is built once, and
 * the `read` helper lays changes over it, so a failing case points at the one thing that was
 * altered. Everything is read as the owner "yo".
 */
import { expect, test } from "vitest"
import { saleCreated } from "../../../../tests/support/fixtures/assistant-cards.ts"
import { parseStoredState, serializeState } from "./stored-conversation.ts"
import { deriveTitle } from "./title.ts"

const message = { id: "1", role: "user", content: "Hola", created_at: 1 }
const conversation = { id: "c", title: "Hola", created_at: 1, updated_at: 2, messages: [message] }
/**
 * `change` alters the conversation, while `record` is spread last and can replace the version, the
 * owner or the whole conversation.
 */
const read = (change: object, record: object = {}) =>
  parseStoredState(
    JSON.stringify({
      ...{ version: 1, owner: "yo", conversation: { ...conversation, ...change } },
      ...record,
    }),
    "yo",
  )

test("what this version did not write counts as nothing stored", () => {
  expect(read({})).toEqual(conversation)
  // Null is parsed as "null"; the empty text and "{" make JSON.parse throw, which is caught; the
  // others are valid JSON but no record.
  for (const text of [null, "", "{", "null", "7", "[]"]) expect(parseStoredState(text, "yo")).toBeNull()
  for (const record of [{ version: 2 }, { version: "1" }, { owner: "otra" }, { conversation: null }])
    expect(read({}, record)).toBeNull()
  // The first three break the conversation itself. In the last only the message is unreadable: it
  // is dropped, and a conversation left without messages counts as none.
  for (const change of [
    { id: 7 },
    { title: null },
    { messages: {} },
    { messages: [{ ...message, role: "system" }] },
  ])
    expect(read(change)).toBeNull()
})

test("each message is read back with what it may hold", () => {
  const attachment = { id: "f", file_name: "a.pdf", mime_type: "application/pdf", size_bytes: 1 }
  const answer = { ...message, id: "2", role: "assistant" }
  // Damage costs as little as possible: a wrong optional field or list entry is dropped alone, but
  // a message without a numeric `created_at`, or null, goes entirely.
  const messages = [
    { ...message, attachments: [{ ...attachment, expires_at: "2025-01-01" }, attachment], is_error: "true" },
    {
      ...{ ...answer, is_streaming: true, interrupted: true, is_error: true, notice: "Se cortó" },
      tools: [
        { name: "a", label: "A", status: "running" },
        { name: "b", label: "B", status: "error" },
        { name: "c" },
      ],
      cards: [saleCreated, { kind: "sale_created" }],
      attachments: [{ ...attachment, expires_at: "2025-01-01" }],
    },
    { ...answer, id: "3", tools: "todas", cards: {}, notice: 7 },
    { ...answer, created_at: "ayer" },
    null,
  ]
  const stored = read({ messages })!
  // Attachments stay only on the user's message, a "running" tool comes back as "done", and
  // `is_streaming` and `interrupted` are not kept.
  expect(stored.messages).toEqual([
    { ...message, attachments: [{ ...attachment, expires_at: "2025-01-01" }] },
    {
      ...{ ...answer, is_error: true, notice: "Se cortó" },
      tools: [
        { name: "a", label: "A", status: "done" },
        { name: "b", label: "B", status: "error" },
      ],
      cards: [{ kind: "sale_created", ...saleCreated.data }],
    },
    { ...answer, id: "3" },
  ])
  // The first read flattened the card's data beside its kind, so this also proves that the flat
  // form can be read again.
  expect(parseStoredState(serializeState(stored, "yo"), "yo")).toEqual(stored)
})

test("only the last fifty messages are stored", () => {
  const messages = Array.from({ length: 60 }, (_, id) => ({
    ...message,
    id: String(id),
    role: "user" as const,
  }))
  // Of the ids 0 to 59 the oldest ten are dropped, so the first one left is "10".
  const stored = parseStoredState(serializeState({ ...conversation, messages }, "yo"), "yo")!
  expect([stored.messages.length, stored.messages[0]!.id]).toEqual([50, "10"])
})

test.each([
  ["", "Nueva conversación"],
  ["***", "Nueva conversación"],
  ["## **Ventas** de\r\n\r\n`hoy`", "Ventas de hoy"],
  ["#1 en ventas", "#1 en ventas"],
  ["a".repeat(60), "a".repeat(60)],
  ["a".repeat(61), `${"a".repeat(60)}…`],
  [`${"palabra ".repeat(7)}interminable`, `${"palabra ".repeat(7).trim()}…`],
  [`corta ${"a".repeat(80)}`, `corta ${"a".repeat(54)}…`],
])("%j gives the title %j", (text, title) => {
  expect(deriveTitle(text)).toBe(title)
})
