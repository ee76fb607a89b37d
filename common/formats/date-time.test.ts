import { expect, it } from "vitest"
import { format } from "./date-time.ts"

it.each([
  [new Date(2025, 2, 5, 14, 30), "05-03-2025 14:30 PM"],
  [new Date(2025, 10, 25, 9, 5), "25-11-2025 09:05 AM"],
  ["2025-03-05T00:00:00", "05-03-2025 00:00 AM"],
])("writes %s as %s", (date, expected) => {
  expect(format(date)).toBe(expected)
})
