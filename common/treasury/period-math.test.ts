import { describe, expect, onTestFinished, test, vi } from "vitest"
import type { FixedExpensePeriodUnit } from "../enumerations.ts"
import {
  dueAtForPeriod,
  expectedCompletedPeriods,
  numbersAheadAfter,
  numbersAheadNow,
} from "./period-math.ts"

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

const DAY = 86_400_000
const LENGTHS = [
  { period_unit: "week", period_quantity: 1 },
  { period_unit: "day", period_quantity: 10 },
  { period_unit: "month", period_quantity: 1 },
  { period_unit: "semimonthly", period_quantity: 1 },
  { period_unit: "end_of_month", period_quantity: 1 },
] as const

test.each([
  { name: "start is put off and whose length changes", daysBack: 0, changesLength: true },
  { name: "start moves to and fro", daysBack: 100, changesLength: false },
])("an expense whose $name hides no period, and owes none twice", ({ daysBack, changesLength }) => {
  let seed = 6
  const random = (limit: number) => {
    seed = (seed * 48_271) % 2_147_483_647
    return seed % limit
  }
  for (let expense = 0; expense < 100; expense++) {
    let now = +bogota("2025-06-01T00:00") + random(60) * DAY
    let schedule = { ...LENGTHS[random(5)]!, start_date: new Date(now), numbers_ahead: null as number | null }
    let earliestStart = now
    const due: number[] = []
    const owed = () => ({
      last: due.length,
      firstDue: new Date(Math.min(...due)),
      lastDue: new Date(Math.max(...due)),
    })
    const nextDue = () => {
      const ahead = due.length > 0 ? numbersAheadNow(schedule, owed()) : 0
      return +dueAtForPeriod(schedule, due.length + 1 - ahead)
    }
    for (let change = 0; change < 6; change++) {
      now += (31 + random(90)) * DAY
      while (nextDue() <= now) due.push(nextDue())
      // With each move the next one may come earlier by a tenth.
      const tenth = (+dueAtForPeriod(schedule, 2) - +dueAtForPeriod(schedule, 1)) / 10
      const counted = { ...schedule, start_date: new Date(earliestStart) }
      if (!changesLength)
        expect(due.length).toBeLessThanOrEqual(
          expectedCompletedPeriods(counted, new Date(now + change * tenth)),
        )

      const start_date = new Date(+schedule.start_date + (random(100 + daysBack) - daysBack) * DAY)
      const changed = { ...schedule, ...(changesLength && LENGTHS[random(9)]), start_date }
      schedule = { ...changed, numbers_ahead: numbersAheadAfter(schedule, changed, owed()) }
      earliestStart = Math.min(earliestStart, +start_date)
      const { lastDue } = owed()
      const ended = expectedCompletedPeriods(schedule, lastDue > start_date ? lastDue : start_date)
      expect(nextDue()).toBeLessThanOrEqual(+dueAtForPeriod(schedule, ended + 2))
      if (changesLength) expect(nextDue()).toBeGreaterThan(+lastDue)
    }
  }
})
