/*
 * Checks the wording and urgency of an order's age around the limits where they change, then the
 * clock and day labels. One fixed creation time serves both tests, so the results don't depend on
 * when they run.
 */
import { expect, test } from "vitest"
import {
  formatComandaClock,
  formatComandaDateLabel,
  formatComandaDateTime,
  formatComandaElapsed,
  getComandaUrgency,
} from "./comanda-times.ts"

const CREATED = "2025-03-10T17:05:00.000Z"

test.for([
  // Newer than the last tick of the board's clock.
  [-1, "ahora", "fresh"],
  [0.9, "ahora", "fresh"],
  [9.9, "hace 9 min", "fresh"],
  [10, "hace 10 min", "warning"],
  [19.9, "hace 19 min", "warning"],
  [20, "hace 20 min", "urgent"],
  [60, "hace 1 h", "urgent"],
  [125, "hace 2 h 5 min", "urgent"],
  [24 * 60, "hace 1 día", "urgent"],
  [3 * 24 * 60, "hace 3 días", "urgent"],
] as const)("after %s minutes an order is of %s and %s", ([minutes, elapsed, urgency]) => {
  // Ages may be fractions: 9.9 minutes are 594,000 ms, which still count as 9 whole minutes.
  const now = Date.parse(CREATED) + minutes * 60_000
  expect([formatComandaElapsed(CREATED, now), getComandaUrgency(CREATED, now)]).toEqual([elapsed, urgency])
})

test("times are the shop's, and near days have names", () => {
  // 17:05 UTC is 12:05 in Bogotá, five hours behind.
  expect(formatComandaClock(CREATED)).toBe("12:05 p. m.")
  expect(formatComandaDateTime(CREATED)).toBe("Lunes 10 de marzo, 12:05 p. m.")
  const labels = ["2025-03-01", "2025-02-28", "2025-02-27"].map((day) =>
    formatComandaDateLabel(day, "2025-03-01"),
  )
  expect(labels).toEqual(["Hoy", "Ayer", "Jue 27 feb 2025"])
})
