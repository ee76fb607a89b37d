/*
 * Narrows the customers by search, hand-picked ids and two ranges, all of which must hold. The
 * search is run once over the whole list, and its result is then asked about row by row together
 * with the other conditions.
 */
import type { CustomerRfmRow } from "../../../common/reports/customer-rfm.ts"
import { textFinder } from "../../shell/text-finder.ts"

export interface RfmFilters {
  search: string
  /** Picked by hand; none means everybody. */
  selectedCustomerIds: number[]
  minDaysSinceLast: number | null
  maxDaysSinceLast: number | null
  minAvgPeriod: number | null
  maxAvgPeriod: number | null
}

/** What "Limpiar" gives back: everything but the search. */
export const NO_ADVANCED_FILTERS = {
  selectedCustomerIds: [],
  minDaysSinceLast: null,
  maxDaysSinceLast: null,
  minAvgPeriod: null,
  maxAvgPeriod: null,
} satisfies Partial<RfmFilters>

const digitsOf = (text: string) => text.replace(/\D/g, "")

export const rfmFinder = textFinder<CustomerRfmRow>(({ customerName, docNumber, phone }) => [
  customerName,
  docNumber,
  phone,
])
/**
 * Compares bare digits, so that "3001234" finds a phone written "+57 300 123-4567".
 */
const phoneFinder = textFinder<CustomerRfmRow>(({ phone }) => [phone && digitsOf(phone)])

/**
 * With no bound set, even a null value passes; with one set, null fails. A minimum period of 0
 * therefore leaves out those who bought once. Both ends are included, and a minimum above the
 * maximum lets nobody through.
 */
const isWithin = (value: number | null, min: number | null, max: number | null) =>
  (min === null && max === null) ||
  (value !== null && value >= (min ?? Number.NEGATIVE_INFINITY) && value <= (max ?? Number.POSITIVE_INFINITY))

/** Those who pass, in the given order. */
export function filterCustomers(
  customers: readonly CustomerRfmRow[],
  { search, selectedCustomerIds, minDaysSinceLast, maxDaysSinceLast, minAvgPeriod, maxAvgPeriod }: RfmFilters,
): CustomerRfmRow[] {
  // Fewer than three digits would match too many phones, so they search only the text as typed.
  const digits = digitsOf(search)
  // A customer found both ways counts once. The set holds the row objects themselves, so the
  // finders must give back the same objects they were given.
  const found = new Set([
    ...rfmFinder(customers)(search),
    ...(digits.length >= 3 ? phoneFinder(customers)(digits) : []),
  ])
  const selected = new Set(selectedCustomerIds)
  return customers.filter(
    (customer) =>
      (selected.size === 0 || selected.has(customer.customerId)) &&
      found.has(customer) &&
      isWithin(customer.daysSinceLast, minDaysSinceLast, maxDaysSinceLast) &&
      isWithin(customer.avgPeriodDays, minAvgPeriod, maxAvgPeriod),
  )
}

/** The search does not count, and a range counts once. */
export const advancedFilterCount = ({
  selectedCustomerIds,
  minDaysSinceLast,
  maxDaysSinceLast,
  minAvgPeriod,
  maxAvgPeriod,
}: RfmFilters) =>
  [
    selectedCustomerIds.length > 0,
    minDaysSinceLast !== null || maxDaysSinceLast !== null,
    minAvgPeriod !== null || maxAvgPeriod !== null,
  ].filter(Boolean).length
