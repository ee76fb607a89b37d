import { Decimal, roundToDecimals } from "../amounts.ts"

const DEFAULT_CURRENCY = "COP"
export const DEFAULT_LOCALE = "es-CO"
/** Cents show only where an amount has them. */
const DEFAULT_DECIMALS = 2

interface CurrencyOptions {
  currency?: string
  /** The largest number of fraction digits shown. */
  decimals?: number
  locale?: string
}

const sanitizeDecimals = (decimals: number | undefined): number =>
  Number.isInteger(decimals) && decimals! >= 0 ? decimals! : DEFAULT_DECIMALS

function normalizeOptions(options?: number | CurrencyOptions): Required<CurrencyOptions> {
  const { currency, decimals, locale } = typeof options === "number" ? { decimals: options } : (options ?? {})
  return {
    currency: currency ?? DEFAULT_CURRENCY,
    decimals: sanitizeDecimals(decimals),
    locale: locale ?? DEFAULT_LOCALE,
  }
}

// A formatter costs far more to make than to use, and a list formats thousands of amounts.
const formatters = new Map<string, Intl.NumberFormat>()

function formatterOf(
  locale: string,
  decimals: number,
  currency?: string,
  leastDecimals = 0,
): Intl.NumberFormat {
  const key = `${locale} ${decimals} ${currency} ${leastDecimals}`
  let formatter = formatters.get(key)
  if (!formatter) {
    formatter = new Intl.NumberFormat(locale, {
      ...(currency && { style: "currency", currency, currencyDisplay: "narrowSymbol" }),
      minimumFractionDigits: leastDecimals,
      maximumFractionDigits: decimals,
      useGrouping: "always",
    })
    formatters.set(key, formatter)
  }
  return formatter
}

/** "$ 21.500": an amount of money, with at most the given decimals (as a bare number or among the options). */
export function formatCurrency(value: number | string, options?: number | CurrencyOptions): string {
  const { currency, decimals, locale } = normalizeOptions(options)
  return formatterOf(locale, decimals, currency).format(roundToDecimals(Number(value), 3))
}

/** "1.234,5": a plain number with at most the given decimals. */
export const formatNumber = (value: number | string, decimals = 0): string =>
  formatterOf(DEFAULT_LOCALE, decimals).format(roundToDecimals(Number(value), decimals))

/** "1 compra", "2.400 compras" */
export const formatCount = (count: number, singular: string, plural: string): string =>
  `${formatNumber(count)} ${count === 1 ? singular : plural}`

/** "$ 21.500": whole pesos, as they change hands at the till. */
export const formatPesos = (value: number): string => formatCurrency(value, 0)

/** "$ 21.500,00": for a column in which most amounts have cents, so that their commas stand in line. */
export const formatWithCents = (value: number): string =>
  formatterOf(DEFAULT_LOCALE, 2, DEFAULT_CURRENCY, 2).format(roundToDecimals(value, 2))

/** "12.3%": the margin of a day's report, always with one decimal and a point. */
export const formatMargin = (value: number): string => `${new Decimal(value).toDecimalPlaces(1).toFixed(1)}%`

/**
 * "$1,25M", "$2,5k": for a chart's axis and the labels of its bars. The lines of an axis lie at values of three digits
 * at most, so each goes by its true name.
 */
export function formatCompactMoney(value: number): string {
  if (!Number.isFinite(value)) return "$0"
  const exact = new Decimal(value).abs()
  // There is no unit above the million: whole ones are written out.
  const pesos = exact.toSignificantDigits(Math.max(3, exact.e - 5))
  const [unit, letter, decimals] = pesos.lt(1000) ? [1, "", 0] : pesos.lt(1e6) ? [1e3, "k", 2] : [1e6, "M", 2]
  const shown = pesos.div(unit).toDecimalPlaces(decimals)
  return `${value < 0 ? "-" : ""}$${String(shown).replace(".", ",")}${letter}`
}
