/*
 * Checks when a key is kept and when a new one is made, with numbers as subjects.
 */
import { expect, test } from "vitest"
import { createOperationKeys } from "./operation-keys.ts"

test("a key lasts until the work is done or its content changes, whatever else is sent meanwhile", () => {
  const { ensureOperationId, rotateOperationId } = createOperationKeys<number>()
  const first = ensureOperationId(1, { amount: 5000 })
  // Equal content under another subject gets its own key, and leaves that of subject 1 untouched.
  expect(ensureOperationId(2, { amount: 5000 })).not.toBe(first)
  expect(ensureOperationId(1, { amount: 5000 })).toBe(first)

  const corrected = ensureOperationId(1, { amount: 6000 })
  expect(corrected).not.toBe(first)
  // After this even unchanged content counts as new work.
  rotateOperationId(1)
  expect(ensureOperationId(1, { amount: 6000 })).not.toBe(corrected)
})
