/*
 * Checks the conversions of stored values by example: the first table holds what they accept, the
 * second what they refuse.
 */
import { expect, test } from "vitest"
import {
  asRead,
  type Conversion,
  type Stored,
  toBool,
  toDay,
  toNumber,
  toOptionalDate,
} from "./conversions.ts"

// Results are compared as text, and dates come in two forms: a text goes through Temporal, which
// drops an empty fraction, while a number goes through `Date` and keeps `.000Z`.
test.each<[Conversion, Stored, unknown]>([
  [toOptionalDate, "2024-03-05 23:30:00", "2024-03-05T23:30:00Z"],
  [toOptionalDate, "2024-03-05 23:30:00.250 -05:00", "2024-03-06T04:30:00.25Z"],
  [toOptionalDate, "2024-03-05T23:30:00.000Z", "2024-03-05T23:30:00Z"],
  [toOptionalDate, "2024-03-05", "2024-03-05T00:00:00Z"],
  [toOptionalDate, 86_400_000, "1970-01-02T00:00:00.000Z"],
  [toOptionalDate, " ", null],
  [toDay, "2024-03-05T23:30:00-05:00", "2024-03-05"],
  [toDay, 86_400_000, "1970-01-02"],
  [toNumber, "12.50", 12.5],
  [toNumber, null, 0],
  [toBool, "true", true],
  [toBool, "0", false],
])("%o makes of %j: %j", (convert, stored, value) => {
  expect(convert(stored)).toBe(value)
})

// An impossible day such as February 30 has to fail, not roll over into March.
test.each<[Conversion, Stored]>([
  [toOptionalDate, "2024-02-30"],
  [toOptionalDate, "05/03/2024"],
  [toNumber, "12,50"],
  [toNumber, "Infinity"],
  [asRead, new Uint8Array([1])],
])("%o refuses %j", (convert, stored) => {
  expect(() => convert(stored)).toThrow(/no válid/)
})
