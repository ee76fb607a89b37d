/*
 * Groups products by category and by packaging, and turns each group into an option with a label
 * and a count. The ids come from the same functions that the filters use, so an option's id
 * matches the products it counted.
 */
import { compareTexts } from "../../../common/catalogue/names.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { formatPackagingLabel } from "../../shell/catalogue/packaging-label.ts"
import { categoryIdOf, type FacetId, packagingIdOf } from "./inventory-filters.ts"

export interface FacetOption {
  id: FacetId
  label: string
  /** How many products carry it. */
  count: number
}

export interface Facets {
  categories: FacetOption[]
  packagings: FacetOption[]
}

export const NO_CATEGORY = "Sin categoría"
export const NO_PACKAGING = "Sin empaque"

function buildFacet(
  products: NormalizedProduct[],
  idOf: (product: NormalizedProduct) => FacetId,
  nameOf: (product: NormalizedProduct) => string | undefined,
  noneLabel: string,
): FacetOption[] {
  // null is a key like any other, and no group is ever empty, which members[0]! relies on.
  const groups = Map.groupBy(products, idOf)
  // A missing or empty name becomes the id, as in "#9". The sort puts the null group last,
  // whatever its label.
  return [...groups]
    .map(([id, members]) => ({
      id,
      label: id === null ? noneLabel : nameOf(members[0]!) || `#${id}`,
      count: members.length,
    }))
    .sort((a, b) => Number(a.id === null) - Number(b.id === null) || compareTexts(a.label, b.label))
}

export const buildFacets = (products: NormalizedProduct[]): Facets => ({
  categories: buildFacet(products, categoryIdOf, ({ category }) => category?.name, NO_CATEGORY),
  packagings: buildFacet(
    products,
    packagingIdOf,
    ({ packaging }) => formatPackagingLabel(packaging),
    NO_PACKAGING,
  ),
})
