/*
 * Checks how moments and days are written, on this machine's clock, on the shop's and in no zone
 * at all.
 */
import { expect, it } from "vitest"
import { format, formatDayText, formatInBogota } from "./date-time.ts"

// These dates are made in local time, so the expected texts hold in whatever zone the tests run.
it.each([
  [new Date(2025, 2, 5, 14, 30), "05-03-2025 14:30 PM"],
  [new Date(2025, 10, 25, 9, 5), "25-11-2025 09:05 AM"],
  ["2025-03-05T00:00:00", "05-03-2025 00:00 AM"],
])("writes %s as %s", (date, expected) => {
  expect(format(date)).toBe(expected)
})

// The shop is five hours behind UTC: 04:05 on the 6th is 11:05 pm on the 5th.
it.each([
  ["2025-09-06T04:05:09Z", "ddd D MMM YYYY · h:mm a", "vie 5 sep 2025 · 11:05 pm"],
  ["2026-01-01T05:00:00Z", "DD/MM/YYYY hh:mm:ss aa", "01/01/2026 12:00:00 a. m."],
  ["2025-03-05T17:00:00Z", "dddd, D [de] MMMM [a las] h A", "miércoles, 5 de marzo a las 12 PM"],
  ["mañana", "D MMM", "—"],
  [null, "D MMM", "—"],
])("writes %s on the shop's clock as %s", (moment, pattern, expected) => {
  expect(formatInBogota(moment, pattern)).toBe(expected)
})

// Only the first ten characters are read, so the "Z" moves nothing.
it("lets no zone move a day", () => {
  expect(formatDayText("2025-03-02", "dddd D MMM")).toBe("domingo 2 mar")
  expect(formatDayText("2025-03-02T00:00:00.000Z", "D MMM")).toBe("2 mar")
  expect(formatDayText("", "D MMM")).toBe("—")
})
