/** What a column of a SQLite file can hold, whatever type it declares. */
export type Stored = string | number | Uint8Array | null

/** Makes a stored value fit for its column, or throws: that fails its row. */
export type Conversion = (value: Stored) => unknown

const isEmpty = (value: Stored) => value === null || (typeof value === "string" && value.trim() === "")

function refuse(kind: string, value: Stored): never {
  throw new Error(`${kind}: ${value instanceof Uint8Array ? "datos binarios" : value}`)
}

/** Bytes and infinity have no JSON, and would arrive as something else. */
export function asRead(value: Stored): Stored {
  const isUnfit = value instanceof Uint8Array || (typeof value === "number" && !Number.isFinite(value))
  return isUnfit ? refuse("Valor no válido", value) : value
}

/** A text without a zone is UTC, as SQLite's own clock writes it; a number counts milliseconds. */
export function toOptionalDate(value: Stored): string | null {
  if (isEmpty(value)) return null
  try {
    if (typeof value === "number") return new Date(value).toISOString()
    const text = String(value)
      .trim()
      .replace(/ (?=Z$|[+-]\d\d(:?\d\d)?$)/, "")
    const hasZone = /\d:\d\d.*[Z+-]/i.test(text)
    const moment = hasZone
      ? Temporal.Instant.from(text)
      : Temporal.PlainDateTime.from(text).toZonedDateTime("UTC").toInstant()
    return moment.toString()
  } catch {
    return refuse("Fecha no válida", value)
  }
}

export const toDate = (value: Stored): string => toOptionalDate(value) ?? new Date().toISOString()

/** The day that the text begins with: no time zone moves it. */
export function toDay(value: Stored): string {
  const moment = toDate(value)
  return (typeof value === "string" && value.trim() ? value.trim() : moment).slice(0, 10)
}

export function toNumber(value: Stored): number {
  if (isEmpty(value)) return 0
  const number = value instanceof Uint8Array ? Number.NaN : Number(value)
  return Number.isFinite(number) ? number : refuse("Número no válido", value)
}

export const toBool = (value: Stored): boolean => value === 1 || value === "1" || value === "true"
