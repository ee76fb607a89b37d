/*
 * Runs tables of days through the presets, their detection, the Spanish label and the width of a
 * range. The current day is passed in as text where one is needed, so no clock is faked.
 */
import { expect, test } from "vitest"
import {
  type DatePreset,
  dateRangeTypeOf,
  detectPreset,
  formatRangeLabel,
  resolvePreset,
} from "./date-ranges.ts"

// The month before is counted from the first of the month: for 2024-03-31, 1 March less a month is
// 1 February, and less a day is 29 February.
test.each<[DatePreset, string, string, string]>([
  ["today", "2025-05-03", "2025-05-03", "2025-05-03"],
  ["yesterday", "2025-01-01", "2024-12-31", "2024-12-31"],
  ["last7", "2025-05-03", "2025-04-27", "2025-05-03"],
  ["month", "2025-05-03", "2025-05-01", "2025-05-03"],
  ["prevMonth", "2024-03-31", "2024-02-01", "2024-02-29"],
  ["prevMonth", "2025-01-15", "2024-12-01", "2024-12-31"],
])("%s on %s runs from %s to %s", (preset, today, from, to) => {
  expect(resolvePreset(preset, today)).toEqual({ from, to })
})

// Several presets may mean one range, and the earlier in the list wins: on 7 May both "last7" and
// "month" start on 1 May.
test.each([
  ["2025-05-01", "2025-05-01", "2025-05-01", "today"],
  ["2025-05-01", "2025-05-07", "2025-05-07", "last7"],
  ["2025-05-02", "2025-05-07", "2025-05-07", undefined],
  ["", "2025-05-07", "2025-05-07", undefined],
])("%s to %s on %s is the preset %s", (from, to, today, preset) => {
  expect(detectPreset({ from, to }, today)).toBe(preset)
})

// 30 February is no date, so it gives the empty label, as an open end does.
test.each([
  ["2025-05-05", "2025-05-05", "Lunes, 5 de mayo de 2025"],
  ["2025-05-01", "2025-05-15", "1 – 15 de mayo de 2025"],
  ["2025-04-28", "2025-05-05", "28 de abril – 5 de mayo de 2025"],
  ["2024-12-28", "2025-01-03", "28 de diciembre de 2024 – 3 de enero de 2025"],
  ["", "2025-05-05", ""],
  ["2025-02-30", "2025-03-05", ""],
])("%s to %s reads %s", (from, to, label) => {
  expect(formatRangeLabel({ from, to })).toBe(label)
})

// A reversed or open range counts as one day. A year is full on the same date: 9 March is still
// "multi-day", 10 March is not.
test.each([
  ["2025-03-10", "2025-03-10", "same-day"],
  ["2025-03-10", "2025-03-01", "same-day"],
  ["2025-03-10", "", "same-day"],
  ["2025-12-20", "2026-01-10", "multi-day"],
  ["2025-03-10", "2026-03-09", "multi-day"],
  ["2025-03-10", "2026-03-10", "multi-year"],
])("%s to %s is %s", (from, to, type) => {
  expect(dateRangeTypeOf({ from, to })).toBe(type)
})
