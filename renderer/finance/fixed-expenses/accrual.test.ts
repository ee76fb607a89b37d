/*
 * Checks the arithmetic of fixed expenses: what has accrued, the rates, the monthly projection,
 * the time left, and the way between stored records and form values. Times are fixed moments in
 * Bogota, passed in as `now`, so the results depend neither on the clock nor on the time zone of
 * the machine.
 */
import { expect, test } from "vitest"
import type { FixedExpensePeriodUnit } from "../../../common/enumerations.ts"
import {
  accruedInPeriodNumber,
  computeAccrual,
  monthlyProjection,
  ratePerDay,
  ratePerHour,
  summarizeFixedExpenses,
} from "./accrual.ts"
import { bodyOf, fixedExpenseSchema, usualStart, valuesOf } from "./fixed-expense-values.ts"
import { labelForPeriod } from "./period-units.ts"
import { formatNextPeriod, formatRemaining } from "./time-left.ts"

/**
 * Takes a time without its year: "03-10T06:00" is 11:00 UTC on 10 March 2025.
 */
const bogota = (time: string) => new Date(`2025-${time}-05:00`)

const expense = (
  amount: number,
  period_unit: FixedExpensePeriodUnit,
  start: string,
  period_quantity = 1,
) => ({
  amount,
  period_unit,
  period_quantity,
  start_date: bogota(start).toISOString(),
})

// Each row gives the expense, the moment, the completed periods, the amount accrued in the running
// one and its end. A quarter day of 2.400.000 is 600.000. The thirty-day month from 1 January ends
// on the 31st, so 1 February is one day into the next: 720.000 / 30 = 24.000. The short period
// lasts twelve hours, of which six give half. A cut's last millisecond already counts as
// completed, and a length of zero must not lead to a division by it.
test.for([
  ["a quarter of a day", expense(2_400_000, "day", "03-10T00:00"), "03-10T06:00", 0, 600_000, "03-11T00:00"],
  [
    "a month is thirty days",
    expense(720_000, "month", "01-01T00:00"),
    "02-01T00:00",
    1,
    24_000,
    "03-02T00:00",
  ],
  ["not begun", expense(500, "week", "03-10T00:00", 2), "03-01T00:00", 0, 0, "03-24T00:00"],
  [
    "not begun, by the calendar",
    expense(500, "semimonthly", "03-20T00:00"),
    "03-01T00:00",
    0,
    0,
    "03-31T23:59:59.999",
  ],
  [
    "a short first period costs it all",
    expense(1000, "end_of_month", "02-28T12:00"),
    "02-28T18:00",
    0,
    500,
    "02-28T23:59:59.999",
  ],
  [
    "the instant of a cut",
    expense(900, "semimonthly", "02-01T00:00"),
    "02-15T23:59:59.999",
    1,
    0,
    "02-28T23:59:59.999",
  ],
  ["a period without length", expense(900, "day", "02-01T00:00", 0), "02-15T00:00", 0, 0, "02-01T00:00"],
] as const)("%s", ([, fixed, now, completed, accrued, end]) => {
  const accrual = computeAccrual(fixed, bogota(now))
  expect(accrual).toMatchObject({ completedPeriods: completed, currentPeriodEnd: bogota(end) })
  expect(accruedInPeriodNumber(fixed, bogota(now))).toBe(accrued)
  // The total is the completed periods at full price plus the running part; for the month that is
  // 720.000 + 24.000 = 744.000.
  expect(accrual.accruedTotal.toNumber()).toBeCloseTo(completed * fixed.amount + accrued)
})

test("rates follow the length of the running period, and the summary adds up a month", () => {
  const daily = expense(2_400_000, "day", "02-10T00:00")
  const payroll = expense(1_300_000, "semimonthly", "01-01T00:00")
  const later = expense(336_000, "week", "02-20T12:00", 2)
  const now = bogota("02-20T06:00")
  expect(ratePerHour(daily, now).toNumber()).toBe(100_000)
  // The second half of February 2025 has 13 days, from the 16th to the 28th: 1.300.000 / 13 =
  // 100.000.
  expect(ratePerDay(payroll, now).toNumber()).toBeCloseTo(100_000)
  // Thirty days, two halves, and 30/14 of a fortnight: 336.000 / 14 * 30 = 720.000.
  expect([daily, payroll, later].map(monthlyProjection)).toEqual([72_000_000, 2_600_000, 720_000])
  // The accrued sum is 600.000 for six hours of the daily expense plus 425.000 for 4,25 days of
  // payroll, counted from the 16th and not from midnight. The third has not begun and adds
  // nothing, yet its start at noon is the nearest moment, ahead of the daily cut at midnight.
  expect(summarizeFixedExpenses([daily, payroll, later], now)).toEqual({
    activeCount: 3,
    accruedToday: 1_025_000,
    monthlyProjection: 75_320_000,
    nextPeriodEnd: bogota("02-20T12:00"),
  })
  expect(
    [daily, payroll, later].map((each) => labelForPeriod(each.period_quantity, each.period_unit)),
  ).toEqual(["Cada día", "Quincenal (día 15 y último)", "Cada 2 semanas"])
})

test("what is entered late in a month costs by the day what the whole month gives", () => {
  const now = bogota("12-28T16:00")
  const rates = (
    [
      ["end_of_month", 930_000],
      ["semimonthly", 480_000],
    ] as const
  ).map(([unit, amount]) => {
    // The year is cut off because `bogota` puts it back in front.
    const start = usualStart(unit, now).slice("2025-".length)
    return ratePerDay(expense(amount, unit, `${start}T00:00`), now).toNumber()
  })
  // 930.000 over the 31 days of December, and 480.000 over the 16 days from the 16th.
  expect(rates.map(Math.round)).toEqual([30_000, 30_000])
  expect((["end_of_month", "semimonthly", "week"] as const).map((unit) => usualStart(unit, now))).toEqual([
    "2025-12-01",
    "2025-12-16",
    "2025-12-28",
  ])
  // In UTC it is already the 16th, but in Bogota the first half is still running.
  expect(usualStart("semimonthly", bogota("12-15T23:00"))).toBe("2025-12-01")
})

// The first text leaves out a zero (2 days and 20 minutes is "2 d"), while the second keeps the
// hours beside days ("2 d · 0 h") and drops the minutes beside hours. Seconds are cut off, not
// rounded up, and "Falta" is used for a single day alone.
test.for([
  ["03-03T03:10", "Faltan 2 d · 3 h", "En 2 d · 3 h"],
  ["03-03T00:20", "Faltan 2 d", "En 2 d · 0 h"],
  ["03-01T05:07", "Faltan 5 h · 7 m", "En 5 h"],
  ["03-01T05:00", "Faltan 5 h", "En 5 h"],
  ["03-01T00:59", "Faltan 59 m", "En 59 m"],
  ["03-02T00:00", "Falta 1 d", "En 1 d · 0 h"],
  ["03-02T01:00", "Faltan 1 d · 1 h", "En 1 d · 1 h"],
  ["03-01T00:00:59", "Menos de un minuto", "En 0 m"],
  ["03-01T00:00", "Se cumple en este instante", "En este momento"],
] as const)("from the first of March until %s", ([end, ...texts]) => {
  expect(
    [formatRemaining, formatNextPeriod].map((write) => write(bogota(end), bogota("03-01T00:00"))),
  ).toEqual(texts)
})

test("the form keeps the stored moment of an unchanged day, and a new day begins in Bogota", () => {
  // 21:30 in Bogota is already 11 March in UTC, so reading the day in UTC would give the wrong
  // one.
  const stored = {
    ...expense(10, "hour", "03-10T21:30", 8),
    id: 1,
    name: "Luz",
    description: null,
    is_archived: false,
  }
  const values = valuesOf(stored)
  expect(values.start_date).toBe("2025-03-10")
  // With the day untouched the stored 21:30 survives; blanks become null, and a missing quantity
  // becomes 1.
  expect(bodyOf({ ...values, description: "  ", period_quantity: null }, stored)).toMatchObject({
    start_date: stored.start_date,
    description: null,
    period_quantity: 1,
  })
  // A new day begins at midnight in Bogota, 05:00 UTC. The quantity of 8 falls back to 1, as a
  // semimonthly period follows the calendar.
  expect(bodyOf({ ...values, start_date: "2025-03-11", period_unit: "semimonthly" }, stored)).toMatchObject({
    start_date: "2025-03-11T05:00:00.000Z",
    period_quantity: 1,
  })
  const accepts = (change: object) => fixedExpenseSchema.safeParse({ ...values, ...change }).success
  const wrong = [
    { start_date: "" },
    { start_date: "0025-03-10" },
    { period_quantity: 0 },
    { period_quantity: 1.5 },
  ]
  // `some` is false only if each of the four changes is refused.
  expect(wrong.some(accepts)).toBe(false)
  // A quantity of 0 passes here because this unit does not use it; an amount of 0 is allowed too.
  expect(accepts({ period_quantity: 0, period_unit: "end_of_month", amount: 0 })).toBe(true)
})
