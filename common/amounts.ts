import { Decimal } from "decimal.js"
import { invalidInput } from "./business-error.ts"

// Every sum, product and quotient of money or stock is computed as a Decimal and rounded here,
// halves away from zero; records carry plain numbers.
export { Decimal }

export const roundToDecimals = (value: Decimal.Value, decimals: number): number =>
  new Decimal(value).toDecimalPlaces(decimals).toNumber()
export const roundMoney = (value: Decimal.Value): number => roundToDecimals(value, 2)
export const roundQuantity = (value: Decimal.Value): number => roundToDecimals(value, 4)

/** "300.00": an amount as the messages and ledgers of transfers write it. */
export const plainMoney = (value: Decimal.Value): string => new Decimal(value).toFixed(2)

/** Adds without the dust of binary fractions: 0.1 + 0.2 is 0.3. */
export const sum = (values: Iterable<Decimal.Value>): Decimal => {
  let total = new Decimal(0)
  for (const value of values) total = total.plus(value)
  return total
}

/** The sum in cents. */
export const addMoney = (...amounts: Decimal.Value[]): number => roundMoney(sum(amounts))

/** Of an amount that is rounded already. Whole cents add as exactly as Decimals, and many times faster. */
export const centsOf = (amount: number): number => Math.round(amount * 100)

/** The sum of a long list of stored amounts. */
export const addStoredMoney = (amounts: readonly number[]): number =>
  amounts.reduce((cents, amount) => cents + centsOf(amount), 0) / 100

/** Unrounded, for who shows it: a margin that was kept with 2 decimals would be rounded twice. 0 of nothing. */
export const percentOf = (part: Decimal.Value, whole: Decimal.Value): number =>
  new Decimal(whole).gt(0) ? new Decimal(part).times(100).div(whole).toNumber() : 0

/** A profit as per cent of what was sold, as records keep it; 0 where nothing was. */
export const marginOf = (profit: Decimal.Value, sales: Decimal.Value): number =>
  roundToDecimals(percentOf(profit, sales), 2)

/** How a count grew, in whole per cent. Halves go up, below zero too: -12.5 is -12. */
export const evolutionOf = (recent: number, previous: number): number =>
  previous > 0 ? Math.floor(((recent - previous) * 100) / previous + 0.5) : recent > 0 ? 100 : 0

/** Two amounts of money are the same when they differ by no more than a cent. */
export const MONEY_TOLERANCE = 0.01

/**
 * An amount of money from outside: finite and rounded to cents before it is held against its bound,
 * so that neither a tenth of a cent nor the text "NaN" ever reaches a balance. Undefined for what is none.
 */
export function readAmount(value: unknown, { zeroAllowed = false } = {}): number | undefined {
  const text = typeof value === "string" ? value.trim() : value
  const number = typeof text === "string" && text !== "" ? Number(text) : text
  if (typeof number !== "number" || !Number.isFinite(number)) return undefined
  const amount = roundMoney(number)
  return amount < 0 || (amount === 0 && !zeroAllowed) ? undefined : amount
}

/** `readAmount`, refusing what is no amount. */
export function parseAmount(
  value: unknown,
  { zeroAllowed = false, message = "El monto debe ser mayor a cero" } = {},
): number {
  const amount = readAmount(value, { zeroAllowed })
  if (amount === undefined) throw invalidInput(message)
  return amount
}
