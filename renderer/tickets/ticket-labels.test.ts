/*
 * Sets the machine's zone to UTC and expects Bogotá's hour all the same: 15:11 becomes 10:11.
 */
import { expect, test, vi } from "vitest"
import { formatTimeOfDay } from "./ticket-labels.ts"

test("the day's list tells the hour of Bogotá on any machine, as the viewer does", () => {
  vi.stubEnv("TZ", "UTC")
  expect(formatTimeOfDay("2026-05-14T15:11:00.000Z")).toBe("10:11")
})
