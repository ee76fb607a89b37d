import { Decimal, roundToDecimals } from "../../../../common/amounts.ts"

// A draft is a number as a person has typed it so far: "1500", "1.500", "3705.5", "0,". Only the next keys tell
// what a point means, so it stays a point, and the field adds none of its own to a draft that has one.

/** A point before exactly three digits, after a number that is not 0, groups thousands; any other is the decimal mark. */
const DRAFT = /^(?<whole>-?(?:0*[1-9]\d*(?:\.\d{3}(?!\d))*|0*))(?:(?<mark>[.,])(?<fraction>\d*))?$/

const partsOf = (draft: string) => DRAFT.exec(draft)?.groups

/** Null while it has no digit. */
export function readDraft(draft: string, decimals?: number): number | null {
  const parts = partsOf(draft)
  if (!parts || !/\d/.test(draft)) return null
  const number = Number(`${parts.whole!.replaceAll(".", "")}.${parts.fraction ?? ""}`)
  return (decimals === undefined ? number : roundToDecimals(number, decimals)) || 0
}

/** Whether it is a number with no more than these decimals, or can still become one. */
export function isDraft(draft: string, decimals = Number.POSITIVE_INFINITY): boolean {
  const parts = partsOf(draft)
  if (!parts) return false
  const { whole = "", mark, fraction = "" } = parts
  const mayGroup = mark === "." && /[1-9]/.test(whole) && fraction.length < 3
  return !mark || mayGroup || (decimals > 0 && fraction.length <= decimals)
}

export function draftOf(value: number | null, decimals?: number): string {
  if (value === null || !Number.isFinite(value)) return ""
  return new Decimal(value).toDecimalPlaces(decimals).toFixed().replace(".", ",")
}

/** The draft as the field shows it. Zeros in front are not grouped: "0.500" would read as a half. */
export const groupDraft = (draft: string): string =>
  draft.includes(".")
    ? draft
    : draft.replace(/^-?[1-9]\d*/, (whole) => whole.replace(/\B(?=(\d{3})+$)/g, "."))

/** Of any text, the signs that a draft can have. */
export const draftSigns = (text: string): string => text.replace(/[^\d.,-]/g, "")
