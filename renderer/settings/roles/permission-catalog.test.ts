/*
 * Pins when the fixed-expenses right asks for the page that holds it: granted alone, granted with
 * that page, and not granted.
 */
import { expect, test } from "vitest"
import { noteOn } from "./permission-catalog.ts"

test("fixed expenses ask for the page that they are on, while it is missing", () => {
  const note = noteOn("canAccessFixedExpenses", new Set(["canAccessFixedExpenses"]))
  expect(note).toContain("«Gastos y domiciliarios»")
  expect(noteOn("canAccessFixedExpenses", new Set(["canAccessFixedExpenses", "canAccessExpenses"]))).toBe(
    undefined,
  )
  // A right that is not granted gets no note.
  expect(noteOn("canAccessFixedExpenses", new Set())).toBe(undefined)
})
