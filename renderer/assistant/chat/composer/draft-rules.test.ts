/*
 * Pins down the draft rules as plain calls, with no component drawn. The cases sit close to the
 * edges: a length one past the limit, blanks with and without a file, Enter with and without
 * Shift. toMatchObject compares only the fields that a row names, so a row says nothing about the
 * others.
 */
import { expect, test } from "vitest"
import {
  canSubmit,
  describeComposerHint,
  isSubmitKey,
  shouldShowCounter,
  validateDraft,
} from "./draft-rules.ts"

// Lengths are UTF-16 units as typed: 7995 letters and 10 blanks make 8005 and fail, though the
// trimmed text would fit. The emoji takes two units, so 7999 + 2 = 8001.
test.each([
  ["a full text", "a".repeat(8000), 0, { isValid: true, remaining: 0 }],
  ["blanks that count towards the limit", `${"a".repeat(7995)}${" ".repeat(10)}`, 0, { error: "too_long" }],
  ["an emoji that counts twice", `${"a".repeat(7999)}💰`, 0, { length: 8001, isValid: false }],
  ["only blanks", " \n\t", 0, { value: "", isValid: false, error: "empty" }],
  ["only blanks, with a file", " \n\t", 1, { value: "", isValid: true }],
  ["no text at all", null, 0, { value: "", length: 0, error: "empty" }],
])("checks %s", (_, text, attachments, expected) => {
  expect(validateDraft(text, attachments)).toMatchObject(expected)
})

test("says how much too long a text is, and counts from four fifths of the limit on", () => {
  expect(validateDraft("a".repeat(8001)).message).toBe(
    "El mensaje es demasiado largo (8.001 de 8.000 caracteres).",
  )
  // 8000 × 0.8 = 6400 is the first length that shows the counter.
  expect([6399, 6400].map(shouldShowCounter)).toEqual([false, true])
})

test("holds a message back while it can't go whole", () => {
  // One ready file, enough to let an empty text pass; the later cases each change one condition.
  const ready = { ready_count: 1, is_uploading: false, has_failed: false }
  expect(canSubmit("Hola", false)).toBe(true)
  expect(canSubmit("", false, ready)).toBe(true)
  expect(canSubmit("Hola", true, ready)).toBe(false)
  expect(canSubmit("Hola", false, { ...ready, is_uploading: true })).toBe(false)
  expect(canSubmit("Hola", false, { ...ready, has_failed: true })).toBe(false)
})

test("leaves Enter to an input method that composes", () => {
  const enter = { key: "Enter", shiftKey: false, isComposing: false }
  expect(isSubmitKey(enter)).toBe(true)
  expect(isSubmitKey({ ...enter, shiftKey: true })).toBe(false)
  expect(isSubmitKey({ ...enter, isComposing: true })).toBe(false)
})

test("names first what keeps a message from being sent", () => {
  const trouble = {
    draft_error: "Muy largo",
    attachment_errors: ["Uno.", "Dos."],
    is_uploading: true,
    has_failed: true,
  }
  // Each entry lacks the trouble that won in the one before, so the next in rank comes to light.
  const hints = [
    trouble,
    { ...trouble, draft_error: undefined },
    { ...trouble, draft_error: undefined, attachment_errors: [] },
    { attachment_errors: [], is_uploading: true, has_failed: false },
    { attachment_errors: [], is_uploading: false, has_failed: false },
  ].map(describeComposerHint)
  expect(hints.map(({ text, tone }) => `${tone}: ${text}`)).toEqual([
    "error: Muy largo",
    "error: Uno. Dos.",
    "error: Reintenta o quita los archivos con error para poder enviar.",
    "muted: Subiendo archivos… podrás enviar en un momento.",
    "muted: Enter para enviar · Shift + Enter para saltar de línea · Puedes adjuntar fotos o PDF",
  ])
})
