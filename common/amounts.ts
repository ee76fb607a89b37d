import { Decimal } from "decimal.js"
import { invalidInput } from "./business-error.ts"

// Every sum, product and quotient of money or stock is computed as a Decimal and rounded here,
// halves away from zero; records carry plain numbers.
export { Decimal }

export const roundToDecimals = (value: Decimal.Value, decimals: number): number =>
  new Decimal(value).toDecimalPlaces(decimals).toNumber()
export const roundMoney = (value: Decimal.Value): number => roundToDecimals(value, 2)
export const roundQuantity = (value: Decimal.Value): number => roundToDecimals(value, 4)

/** Adds without the dust of binary fractions: 0.1 + 0.2 is 0.3. */
export const sum = (values: Iterable<Decimal.Value>): Decimal => {
  let total = new Decimal(0)
  for (const value of values) total = total.plus(value)
  return total
}

/** Two amounts of money are the same when they differ by no more than a cent. */
export const MONEY_TOLERANCE = 0.01

/**
 * An amount of money from outside: finite and rounded to cents before it is held against its bound,
 * so that neither a tenth of a cent nor the text "NaN" ever reaches a balance.
 */
export function parseAmount(
  value: unknown,
  { zeroAllowed = false, message = "El monto debe ser mayor a cero" } = {},
): number {
  const text = typeof value === "string" ? value.trim() : value
  const number = typeof text === "string" && text !== "" ? Number(text) : text
  if (typeof number !== "number" || !Number.isFinite(number)) throw invalidInput(message)
  const amount = roundMoney(number)
  if (amount < 0 || (amount === 0 && !zeroAllowed)) throw invalidInput(message)
  return amount
}
