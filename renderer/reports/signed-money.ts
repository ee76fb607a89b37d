import { formatCurrency } from "../../common/formats/numbers.ts"

/** The minus as it is written beside figures, longer than a hyphen. */
export const signOf = (value: number) => (value > 0 ? "+" : value < 0 ? "−" : "")

/** "−$ 5.000": a figure of a report, which a bad day takes below zero. */
export const formatBalance = (amount: number) =>
  (amount < 0 ? signOf(amount) : "") + formatCurrency(Math.abs(amount))

/** "+$ 5.000": by how much a figure changed. */
export const formatSignedCurrency = (amount: number) => signOf(amount) + formatCurrency(Math.abs(amount))
