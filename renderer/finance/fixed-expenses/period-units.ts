import type { FixedExpensePeriodUnit } from "../../../common/enumerations.ts"

interface PeriodUnit {
  value: FixedExpensePeriodUnit
  singular: string
  plural: string
  /** Only the units of the calendar have one. */
  label?: string
}

/** In the order in which the form offers them. */
export const PERIOD_UNIT_OPTIONS: readonly PeriodUnit[] = [
  { value: "semimonthly", singular: "quincena", plural: "quincenas", label: "Quincenal (día 15 y último)" },
  { value: "end_of_month", singular: "mes", plural: "meses", label: "Mensual (último día del mes)" },
  { value: "hour", singular: "hora", plural: "horas" },
  { value: "day", singular: "día", plural: "días" },
  { value: "week", singular: "semana", plural: "semanas" },
  { value: "month", singular: "mes", plural: "meses" },
]

/** "Cada día", "Cada 2 semanas", "Quincenal (día 15 y último)" */
export function labelForPeriod(quantity: number, unit: FixedExpensePeriodUnit): string {
  const { label, singular, plural } = PERIOD_UNIT_OPTIONS.find(({ value }) => value === unit)!
  return label ?? (quantity === 1 ? `Cada ${singular}` : `Cada ${quantity} ${plural}`)
}
