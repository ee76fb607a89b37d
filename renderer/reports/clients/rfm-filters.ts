import { normalizeName } from "../../../common/catalogue/names.ts"
import type { CustomerRfmRow } from "../../../common/reports/customer-rfm.ts"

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

/** A customer with the texts that a search looks through, prepared once for all of its keystrokes. */
export interface SearchableCustomer extends CustomerRfmRow {
  texts: string
  phoneDigits: string
}

export const makeSearchable = (customers: readonly CustomerRfmRow[]): SearchableCustomer[] =>
  customers.map((customer) => ({
    ...customer,
    texts: normalizeName([customer.customerName, customer.docNumber, customer.phone].join("\n")),
    phoneDigits: customer.phone?.replace(/\D/g, "") ?? "",
  }))

const isWithin = (value: number | null, min: number | null, max: number | null) =>
  (min === null && max === null) ||
  (value !== null && value >= (min ?? Number.NEGATIVE_INFINITY) && value <= (max ?? Number.POSITIVE_INFINITY))

/** Those who pass, in the given order. */
export function filterCustomers(
  customers: readonly SearchableCustomer[],
  { search, selectedCustomerIds, minDaysSinceLast, maxDaysSinceLast, minAvgPeriod, maxAvgPeriod }: RfmFilters,
): SearchableCustomer[] {
  const term = normalizeName(search)
  const digits = term.replace(/\D/g, "")
  const selected = new Set(selectedCustomerIds)
  return customers.filter(
    ({ customerId, texts, phoneDigits, daysSinceLast, avgPeriodDays }) =>
      (selected.size === 0 || selected.has(customerId)) &&
      (texts.includes(term) || (digits.length >= 3 && phoneDigits.includes(digits))) &&
      isWithin(daysSinceLast, minDaysSinceLast, maxDaysSinceLast) &&
      isWithin(avgPeriodDays, minAvgPeriod, maxAvgPeriod),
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
