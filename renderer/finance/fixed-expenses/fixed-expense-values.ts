import { z } from "zod"
import { type DayText, dayOf, startOfDay } from "../../../common/business-day.ts"
import { type FixedExpensePeriodUnit, PERIOD_UNITS } from "../../../common/enumerations.ts"
import type { FixedExpenseBody, FixedExpenseView } from "../../../common/treasury/fixed-expenses.ts"
import { calendarPeriodStart, isCalendarUnit } from "../../../common/treasury/period-math.ts"

const START_WRONG = "La fecha de inicio no es válida."

export const fixedExpenseSchema = z
  .object({
    name: z.string().trim().min(1, "El nombre es obligatorio."),
    description: z.string(),
    amount: z.number(),
    period_unit: z.enum(PERIOD_UNITS),
    /** Null for an empty field, which counts as 1. */
    period_quantity: z.number().nullable(),
    start_date: z.string().refine((day) => /^\d{4}-\d\d-\d\d$/.test(day) && day >= "1970", START_WRONG),
  })
  .refine(
    ({ period_unit, period_quantity: quantity }) =>
      isCalendarUnit(period_unit) || quantity === null || (Number.isInteger(quantity) && quantity > 0),
    { path: ["period_quantity"], error: "La cantidad de periodicidad debe ser un entero positivo." },
  )

export type FixedExpenseValues = z.infer<typeof fixedExpenseSchema>

/** Who enters the rent late in the month still owes it for all of it. */
export const usualStart = (unit: FixedExpensePeriodUnit, now = new Date()): DayText =>
  dayOf(isCalendarUnit(unit) ? new Date(+calendarPeriodStart(unit, now) + 1) : now)

export const valuesOf = (stored?: FixedExpenseView): FixedExpenseValues => ({
  name: stored?.name ?? "",
  description: stored?.description ?? "",
  amount: Number(stored?.amount ?? 0),
  period_unit: stored?.period_unit ?? "end_of_month",
  period_quantity: stored?.period_quantity ?? 1,
  start_date: stored ? dayOf(new Date(stored.start_date)) : usualStart("end_of_month"),
})

export const bodyOf = (values: FixedExpenseValues, stored?: FixedExpenseView): FixedExpenseBody => ({
  ...values,
  description: values.description.trim() || null,
  period_quantity: isCalendarUnit(values.period_unit) ? 1 : (values.period_quantity ?? 1),
  // Periods are counted from the very moment: a new name must not move them all to midnight.
  start_date:
    stored && valuesOf(stored).start_date === values.start_date
      ? stored.start_date
      : startOfDay(values.start_date).toISOString(),
})
