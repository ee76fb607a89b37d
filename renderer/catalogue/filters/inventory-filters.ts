/*
 * Defines the inventory filters with their defaults and decides which products pass them.
 * EMPTY_INVENTORY_FILTERS is the reference for the rest: it gives the order of the keys, the value
 * a cleared filter returns to and, for the choices, what counts as inactive. A product must meet
 * all the conditions at once. Ranges are stored as given and put in order only when they are used.
 */
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"

/** Both ends count; null leaves an end open. */
export interface NumericRange {
  min: number | null
  max: number | null
}

/** A category's or a packaging's id; null stands for the products without one. */
export type FacetId = number | null

/** Under this many packages a stock is shown as a warning. */
export const LOW_STOCK = 10

/**
 * "as const" keeps the values as literals, and InventoryFilters takes its type from them, so a new
 * option widens that type as well.
 */
export const STATUS_OPTIONS = [
  { value: "active", label: "Activos" },
  { value: "archived", label: "Archivados" },
  { value: "all", label: "Activos y archivados" },
] as const

export const YES_NO_OPTIONS = [
  { value: "any", label: "Todos" },
  { value: "yes", label: "Sí" },
  { value: "no", label: "No" },
] as const

type Stocked = Pick<NormalizedProduct, "stock_display" | "parent_id" | "product_type">

/** Whoever asks what runs out wants to buy: what is gone belongs to it, and packs and combos have no stock to buy. */
const runsOut = ({ stock_display, parent_id, product_type }: Stocked) =>
  stock_display < LOW_STOCK && parent_id === null && product_type !== "COMBO"

/**
 * The classes overlap: a plain product at 5 is both available and low, and at 0 both low and out.
 * A combo at 0 is out but not low.
 */
export const STOCK_CLASSES = [
  { value: "any", label: "Todos", holds: () => true },
  { value: "available", label: "Con stock", holds: ({ stock_display }: Stocked) => stock_display > 0 },
  { value: "low", label: "Stock bajo", holds: runsOut },
  { value: "out", label: "Agotados", holds: ({ stock_display }: Stocked) => stock_display <= 0 },
] as const

type YesNo = (typeof YES_NO_OPTIONS)[number]["value"]

/**
 * Each filter is a string choice, a range or a list of ids. isFilterActive tells them apart by
 * that shape, so a new shape needs a branch there.
 */
export interface InventoryFilters {
  status: (typeof STATUS_OPTIONS)[number]["value"]
  sellable: YesNo
  purchasable: YesNo
  stock_status: (typeof STOCK_CLASSES)[number]["value"]
  stock: NumericRange
  sale_price: NumericRange
  cost: NumericRange
  margin: NumericRange
  category_ids: FacetId[]
  packaging_ids: FacetId[]
}

export type FilterKey = keyof InventoryFilters

/**
 * One object shared by the four default ranges, so it must be replaced and not changed in place.
 */
const OPEN_RANGE: NumericRange = { min: null, max: null }

/** In the order of the chips. */
export const EMPTY_INVENTORY_FILTERS: InventoryFilters = {
  status: "active",
  sellable: "any",
  purchasable: "any",
  stock_status: "any",
  stock: OPEN_RANGE,
  sale_price: OPEN_RANGE,
  cost: OPEN_RANGE,
  margin: OPEN_RANGE,
  category_ids: [],
  packaging_ids: [],
}

/**
 * Compares with null because 0 is a valid end.
 */
export const isRangeActive = ({ min, max }: NumericRange) => min !== null || max !== null

export function isFilterActive(filters: InventoryFilters, key: FilterKey): boolean {
  const value = filters[key]
  // Each choice is compared with its own default: status is inactive at "active", sellable at
  // "any".
  if (typeof value === "string") return value !== EMPTY_INVENTORY_FILTERS[key]
  return Array.isArray(value) ? value.length > 0 : isRangeActive(value)
}

/**
 * Walks the keys of the defaults, so the order does not depend on how the given filters were
 * built.
 */
export const activeFilterKeys = (filters: InventoryFilters) =>
  (Object.keys(EMPTY_INVENTORY_FILTERS) as FilterKey[]).filter((key) => isFilterActive(filters, key))

export const countActiveFilters = (filters: InventoryFilters) => activeFilterKeys(filters).length

/**
 * Returns a copy; clearing the status means active products again, not all of them.
 */
export const clearFilter = (filters: InventoryFilters, key: FilterKey): InventoryFilters => ({
  ...filters,
  [key]: EMPTY_INVENTORY_FILTERS[key],
})

/**
 * True for "archived" and for "all".
 */
export const needsArchived = (filters: InventoryFilters) => filters.status !== "active"

/** Ends given the wrong way round mean the range between them. */
export const normalizeRange = ({ min, max }: NumericRange): NumericRange =>
  min !== null && max !== null && min > max ? { min: max, max: min } : { min, max }

function inRange(value: number | undefined, range: NumericRange): boolean {
  // Comes before the check for a number, so a product without a price passes while no price range
  // is set.
  if (!isRangeActive(range)) return true
  // undefined and NaN fail an active range, even one with an open end: a product without a price
  // does not pass "up to 900".
  if (!Number.isFinite(value)) return false
  const { min, max } = normalizeRange(range)
  return (min === null || value! >= min) && (max === null || value! <= max)
}

/**
 * The product's own id goes before that of the nested record, and null means that both are
 * missing.
 */
export const categoryIdOf = (product: NormalizedProduct) =>
  product.category_id ?? product.category?.id ?? null

export const packagingIdOf = (product: NormalizedProduct) =>
  product.packaging_id ?? product.packaging?.id ?? null

/**
 * The bracket turns "yes" into true and "no" into false, which the flag must equal.
 */
const hasFlag = (flag: boolean, wanted: YesNo) => wanted === "any" || flag === (wanted === "yes")

/**
 * An empty selection sets no condition. Several ids are alternatives, and null among them matches
 * products without an id.
 */
const isAmong = (id: FacetId, selected: FacetId[]) => selected.length === 0 || selected.includes(id)

/** Stock is judged as the table shows it: in packages. */
const matchesInventoryFilters = (product: NormalizedProduct, filters: InventoryFilters) =>
  (filters.status === "all" || Boolean(product.archived) === (filters.status === "archived")) &&
  hasFlag(product.show_in_pos, filters.sellable) &&
  hasFlag(product.is_purchasable, filters.purchasable) &&
  STOCK_CLASSES.find(({ value }) => value === filters.stock_status)!.holds(product) &&
  inRange(product.stock_display, filters.stock) &&
  inRange(product.prices[0]?.sale_price, filters.sale_price) &&
  inRange(product.cost, filters.cost) &&
  inRange(product.prices[0]?.margin, filters.margin) &&
  isAmong(categoryIdOf(product), filters.category_ids) &&
  isAmong(packagingIdOf(product), filters.packaging_ids)

/**
 * Keeps the order of the products and leaves the given array as it is.
 */
export const applyInventoryFilters = (products: NormalizedProduct[], filters: InventoryFilters) =>
  products.filter((product) => matchesInventoryFilters(product, filters))
