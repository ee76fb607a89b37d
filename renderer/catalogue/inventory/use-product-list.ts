/*
 * Holds the search, the filters and the sorting of the product list and derives from them all that
 * the screen shows. The products pass through the search, then the filters, then the sorting; the
 * facets, the counts and the analytics branch off before the search, so typing does not change
 * them. The mode decides whether presentations are listed.
 */
import { useDeferredValue, useMemo, useState } from "react"
import type { Sorting } from "../../shell/kit/lists/sorting.ts"
import { useElectronicBilling } from "../../shell/profile/company-features.ts"
import { buildFacets } from "../filters/facets.ts"
import { describeActiveFilters } from "../filters/filter-chips.ts"
import {
  applyInventoryFilters,
  EMPTY_INVENTORY_FILTERS,
  needsArchived,
} from "../filters/inventory-filters.ts"
import { useProducts } from "../product-service.ts"
import { inventoryColumns } from "./inventory-columns.tsx"
import { calculateAnalytics, withoutPresentations } from "./inventory-figures.ts"
import type { ListMode } from "./list-mode.ts"
import { searchProducts } from "./product-search.ts"
import { sortProductsPreservingGroups } from "./product-sorting.ts"

/**
 * Follows whatever the hook returns, so a new field there needs no change here.
 */
export type ProductList = ReturnType<typeof useProductList>

/** From the catalogue to the rows on screen. Each step runs again only when its own inputs change. */
export function useProductList(mode: ListMode) {
  const [search, setSearch] = useState("")
  const [filters, setFilters] = useState(EMPTY_INVENTORY_FILTERS)
  const [sorting, setSorting] = useState<Sorting>([])
  // The filters also shape the request: one that needs archived products asks the server for
  // another list, and the facets and analytics then cover that list.
  const { data: products, ...query } = useProducts({ include_archived: needsArchived(filters) })

  // The field takes every key at once; the list follows as soon as it can.
  const searched = useDeferredValue(search)
  // Depends on the deferred text, not on the field's own, so a key press alone does not filter the
  // catalogue again.
  const filteredProducts = useMemo(
    () => applyInventoryFilters(searchProducts(products, searched), filters),
    [products, searched, filters],
  )
  // Presentations are dropped before sorting, so in auditor mode only the rest is put in order.
  const rows = useMemo(() => {
    const listed = mode === "auditor" ? withoutPresentations(filteredProducts) : filteredProducts
    return sortProductsPreservingGroups(listed, sorting)
  }, [filteredProducts, sorting, mode])

  // The same cut as for the rows but without search or filters: it feeds the facets and the total
  // that the rows are counted against.
  const scoped = useMemo(
    () => (mode === "auditor" ? withoutPresentations(products) : products),
    [products, mode],
  )
  const facets = useMemo(() => buildFacets(scoped), [scoped])
  const chips = useMemo(() => describeActiveFilters(filters, facets), [filters, facets])
  // Takes the whole catalogue in either mode, so the valuation does not move with what is listed.
  const analytics = useMemo(() => calculateAnalytics(products), [products])

  const fe_enabled = useElectronicBilling()
  const has_shared_products = useMemo(() => products.some(({ is_shared }) => is_shared), [products])
  const columns = useMemo(
    () => inventoryColumns({ mode, fe_enabled, has_shared_products }),
    [mode, fe_enabled, has_shared_products],
  )

  // The query's own state comes first, so a field named below wins over one of the same name.
  // isFiltered reads the deferred text, so it changes together with the rows, and a search of
  // spaces does not count, just as it finds everything.
  return {
    ...query,
    search,
    setSearch,
    filters,
    setFilters,
    sorting,
    setSorting,
    products,
    /** Searched and filtered, in the server's order, presentations included whatever the mode. */
    filteredProducts,
    rows,
    isFiltered: searched.trim() !== "" || chips.length > 0,
    totalCount: scoped.length,
    facets,
    chips,
    analytics,
    columns,
  }
}
