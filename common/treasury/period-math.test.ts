import { describe, expect, onTestFinished, test, vi } from "vitest"
import type { FixedExpensePeriodUnit } from "../enumerations.ts"
import { dueAtForPeriod, expectedCompletedPeriods } from "./period-math.ts"

const bogota = (text: string) => new Date(`${text}-05:00`)
const ends = (...days: string[]) => days.map((day) => `${day}T23:59:59.999`)

describe.each(["UTC", "America/Bogota", "Asia/Tokyo"])("on a machine in %s", (zone) => {
  test.each<[number, FixedExpensePeriodUnit, string, string[]]>([
    [6, "hour", "2025-01-01T22:00", ["2025-01-02T04:00", "2025-01-02T10:00"]],
    [1, "day", "2025-01-01T00:00", ["2025-01-02T00:00", "2025-01-03T00:00"]],
    [2, "week", "2024-12-25T08:00", ["2025-01-08T08:00", "2025-01-22T08:00"]],
    [1, "month", "2025-01-01T00:00", ["2025-01-31T00:00", "2025-03-02T00:00", "2025-04-01T00:00"]],
    [1, "semimonthly", "2025-01-10T00:00", ends("2025-01-15", "2025-01-31", "2025-02-15", "2025-02-28")],
    [1, "semimonthly", "2024-02-15T23:59:59.999", ends("2024-02-29", "2024-03-15")],
    [5, "end_of_month", "2024-12-31T21:00", ends("2024-12-31", "2025-01-31", "2025-02-28")],
    [1, "end_of_month", "2024-11-30T23:59:59.999", ends("2024-12-31", "2025-01-31")],
  ])("every %d %s from %s is due at %j", (period_quantity, period_unit, start, dues) => {
    vi.stubEnv("TZ", zone)
    onTestFinished(() => void vi.unstubAllEnvs())
    const expense = { period_quantity, period_unit, start_date: bogota(start) }
    expect(expectedCompletedPeriods(expense, bogota("2020-01-01T00:00"))).toBe(0)
    for (const [index, due] of dues.map(bogota).entries()) {
      expect(dueAtForPeriod(expense, index + 1)).toEqual(due)
      expect(expectedCompletedPeriods(expense, new Date(due.getTime() - 1))).toBe(index)
      expect(expectedCompletedPeriods(expense, due)).toBe(index + 1)
    }
  })
})
