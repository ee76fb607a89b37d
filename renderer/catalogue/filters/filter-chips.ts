/*
 * Turns the filters in force into short labels, one chip for each active key. activeFilterKeys
 * decides which keys appear and in what order, then LABELS words each one, looking up category and
 * packaging names in the facets. The wording assumes an active filter.
 */
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { listNames } from "../list-names.ts"
import { type FacetOption, type Facets, NO_CATEGORY, NO_PACKAGING } from "./facets.ts"
import {
  activeFilterKeys,
  type FacetId,
  type FilterKey,
  type InventoryFilters,
  type NumericRange,
  normalizeRange,
  STATUS_OPTIONS,
  STOCK_CLASSES,
} from "./inventory-filters.ts"

export interface FilterChip {
  key: FilterKey
  label: string
}

/**
 * Further names are only counted: null, 2 and 9 can read "Sin categoría, pasillo 2 y 1 más".
 */
const NAMES_IN_A_CHIP = 2

const quantity = (value: number) => formatNumber(value, 3)

function describeRange(name: string, range: NumericRange, format: (value: number) => string): string {
  // Puts the ends in order, so 5.5 to -2 reads "-2 – 5,5".
  const { min, max } = normalizeRange(range)
  // An active range has at least one end, so max is set when min is null.
  if (min === null) return `${name} ≤ ${format(max!)}`
  if (max === null) return `${name} ≥ ${format(min)}`
  return min === max ? `${name} = ${format(min)}` : `${name} ${format(min)} – ${format(max)}`
}

/** "Categoría: Despensa, Lácteos y 3 más" */
function describeFacet(name: string, ids: FacetId[], options: FacetOption[], noneLabel: string): string {
  // A selected id without an option shows as "#9" rather than dropping out, so the count of names
  // stays right.
  const labels = ids.map((id) =>
    id === null ? noneLabel : (options.find((option) => option.id === id)?.label ?? `#${id}`),
  )
  return `${name}: ${listNames(labels, NAMES_IN_A_CHIP)}`
}

/**
 * Whatever is not "yes" reads as unavailable, which fits because "any" is never active.
 */
const describeAvailability = (answer: string, purpose: string) =>
  `${answer === "yes" ? "Disponible" : "No disponible"} para ${purpose}`

/**
 * The Record type makes the compiler demand a label for each new filter key.
 */
const LABELS: Record<FilterKey, (filters: InventoryFilters, facets: Facets) => string> = {
  status: ({ status }) => STATUS_OPTIONS.find(({ value }) => value === status)!.label,
  sellable: ({ sellable }) => describeAvailability(sellable, "venta"),
  purchasable: ({ purchasable }) => describeAvailability(purchasable, "compra"),
  stock_status: ({ stock_status }) => STOCK_CLASSES.find(({ value }) => value === stock_status)!.label,
  stock: ({ stock }) => describeRange("Stock", stock, quantity),
  sale_price: ({ sale_price }) => describeRange("Precio", sale_price, formatCurrency),
  cost: ({ cost }) => describeRange("Costo", cost, formatCurrency),
  margin: ({ margin }) => describeRange("Margen", margin, (value) => `${quantity(value)} %`),
  category_ids: ({ category_ids }, { categories }) =>
    describeFacet("Categoría", category_ids, categories, NO_CATEGORY),
  packaging_ids: ({ packaging_ids }, { packagings }) =>
    describeFacet("Empaque", packaging_ids, packagings, NO_PACKAGING),
}

export const describeActiveFilters = (filters: InventoryFilters, facets: Facets): FilterChip[] =>
  activeFilterKeys(filters).map((key) => ({ key, label: LABELS[key](filters, facets) }))
