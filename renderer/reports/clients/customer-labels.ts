import { formatCount, formatNumber } from "../../../common/formats/numbers.ts"

/** "+57 300 123 4567": as it is stored, phones come with and without the country and with any separator. */
export function displayPhone(phone: string | null): string {
  const digits = phone?.replace(/\D/g, "") ?? ""
  const hasCountry = digits.length === 12 && digits.startsWith("57")
  const number = hasCountry ? digits.slice(2) : digits
  const grouped = number.length === 10 ? number.replace(/(...)(...)/, "$1 $2 ") : number
  return hasCountry ? `+57 ${grouped}` : grouped
}

/** "MARÍA del carmen" is "María Del Carmen". */
export const toTitleCase = (name: string) =>
  name.toLowerCase().replace(/(?<![\p{L}\p{M}\p{N}'’])\p{L}/gu, (letter) => letter.toUpperCase())

/** How often a customer comes, from the average of the days between two purchases. */
export const formatPeriod = (days: number) => (days === 1 ? "Cada día" : `Cada ${formatNumber(days, 1)} días`)

/** The days are counted to the end of the report, which may lie long ago. */
export function formatDaysAgo(days: number, endsToday: boolean) {
  if (!endsToday) return days === 0 ? "El último día" : `${formatCount(days, "día", "días")} antes del final`
  return ["Hoy", "Ayer"][days] ?? `Hace ${formatNumber(days)} días`
}
