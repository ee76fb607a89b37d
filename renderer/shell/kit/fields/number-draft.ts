import { Decimal } from "../../../../common/amounts.ts"

// A draft is a number as a person has typed it so far: "1500", "1.500", "3705.5", "0,". Only the next keys tell
// what a point means, so it stays a point, and the field adds none of its own to a draft that has one.

/** A point before exactly three digits, after a number that is not 0, groups thousands; any other is the decimal mark. */
const DRAFT = /^(?<whole>-?(?:0*[1-9]\d*(?:\.\d{3}(?!\d))*|0*))(?:(?<mark>[.,])(?<fraction>\d*))?$/

/** A number of JavaScript keeps no more of them. */
const MOST_DIGITS = 15

const partsOf = (draft: string) => DRAFT.exec(draft)?.groups

/** Null while it has no digit, and for what is no number. */
export function readDraft(draft: string): number | null {
  const parts = partsOf(draft)
  if (!parts || !/\d/.test(draft)) return null
  return Number(`${parts.whole!.replaceAll(".", "")}.${parts.fraction ?? ""}`) || 0
}

/** Whether it is a number with no more than these decimals (two at least), or can still become one. */
export function isDraft(draft: string, decimals = MOST_DIGITS): boolean {
  const parts = partsOf(draft)
  return (
    parts !== undefined &&
    (parts.fraction ?? "").length <= decimals &&
    draft.replace(/\D/g, "").length <= MOST_DIGITS
  )
}

export function draftOf(value: number | null | undefined, decimals?: number): string {
  if (value == null || !Number.isFinite(value)) return ""
  return new Decimal(value).toDecimalPlaces(decimals).toFixed().replace(".", ",")
}

/** The draft as the field shows it. Zeros in front are not grouped: "0.500" would read as a half. */
export const groupDraft = (draft: string, separator = "."): string =>
  draft.includes(".")
    ? draft
    : draft.replace(/^-?[1-9]\d*/, (whole) => whole.replace(/\B(?=(\d{3})+$)/g, separator))

/**
 * Leaves out the commas that grouped thousands, where nobody types a third decimal: the third digit behind a comma
 * tells. A pasted number may have been worked out to three decimals, as "1562,125"; there every comma has to group.
 */
export const joinCommaGroups = (draft: string, isPasted: boolean): string =>
  (isPasted ? /^[1-9]\d{0,2}(,\d{3})+$/ : /^[1-9][\d.]*,\d{3}$/).test(draft)
    ? draft.replace(/\D/g, "")
    : draft

/** Of a piece of a field's own text, the signs that a draft can have. */
export const draftSigns = (text: string): string => text.replace(/[^\d.,-]/g, "")

/** The same text with its points settled: a decimal mark is a comma, and what groups thousands is a blank. */
export function settlePoints(shown: string): string {
  const decimalPoint = partsOf(draftSigns(shown))?.mark === "." ? shown.lastIndexOf(".") : -1
  return shown.replace(/\./g, (_, place) => (place === decimalPoint ? "," : " "))
}

/** An amount of money or goods without its currency and the blanks between its thousands. */
export const draftOfAmount = (text: string): string =>
  text.replace(/\$\s*/g, "").replace(/\b\d{1,3}([\s'’]\d{3})+\b/g, (grouped) => grouped.replace(/\D/g, ""))

/**
 * What was typed or pasted, also with words around it. Signs between digits stay, so that "1/2" and "1e5" are no
 * numbers instead of 12 and 15.
 */
export const draftOfText = (text: string): string => draftOfAmount(text).replace(/^[^\d.,-]+|[^\d.,-]+$/g, "")
