/*
 * Shows the list half of the inventory page: search, filters and mode on top, then the totals, the
 * bulk bar and the table. Its data and setters come from the list object of the parent, so it
 * keeps no state of its own. A change in the search or the filters goes up through those setters
 * and returns as new rows. Loading, failure and an empty result each change which parts are drawn.
 */
import { PackageOpen, SearchX } from "lucide-react"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { CountPill } from "../../shell/kit/badge.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { ActiveFilterChips } from "../filters/active-filter-chips.tsx"
import { InventoryFiltersPopover } from "../filters/filters-popover.tsx"
import { clearFilter, EMPTY_INVENTORY_FILTERS } from "../filters/inventory-filters.ts"
import { InventoryBulkBar } from "./bulk-bar.tsx"
import { InventorySummary } from "./inventory-summary.tsx"
import { InventoryTable } from "./inventory-table.tsx"
import type { ListMode } from "./list-mode.ts"
import { useInventoryScanner } from "./use-inventory-scanner.ts"
import type { ProductList } from "./use-product-list.ts"

const MODES = [
  { value: "simple", label: "Vista simple" },
  { value: "auditor", label: "Modo auditor" },
] as const

/**
 * Looked up by mode, so a new ListMode needs a caption here as well as an option in MODES.
 */
const CAPTIONS = {
  simple: "Vista simple del inventario.",
  auditor: "Auditoría: solo productos base, con costo total de inventario y fechas de compra/creación.",
}

export function ProductListSection({
  list,
  mode,
  onModeChange,
}: {
  list: ProductList
  mode: ListMode
  onModeChange: (mode: ListMode) => void
}) {
  const { rows, filters, setFilters, isLoading, error } = list
  // The hook gets the whole list and gives back the ref that is tied to the search input below;
  // without that tie it could not reach the field.
  const searchField = useInventoryScanner(list)
  // Tells a first load that failed from a later one. If a refresh fails while 200 products are
  // still at hand, the notice appears above them and the list stays usable. With no products, the
  // totals and the table are left out, so a failure is not mistaken for an empty inventory.
  const neverLoaded = Boolean(error) && list.products.length === 0

  // The toolbar and the filter chips stay in place in each state, also after a failed load. The
  // count and the message about missing rows wait until loading is over, since zero rows mean
  // nothing before that.
  return (
    <>
      <div className="toolbar">
        <SearchField
          inputRef={searchField}
          value={list.search}
          onChange={list.setSearch}
          placeholder="Buscar por nombre, SKU o código de barras"
          ariaLabel="Buscar producto por nombre, SKU o código de barras"
        />
        <InventoryFiltersPopover
          filters={filters}
          onChange={setFilters}
          facets={list.facets}
          resultCount={rows.length}
          totalCount={list.totalCount}
        />
        <span className="caption">{CAPTIONS[mode]}</span>
        <SegmentedControl
          ariaLabel="Modo del inventario"
          options={MODES}
          value={mode}
          onChange={onModeChange}
        />
      </div>
      <ActiveFilterChips
        chips={list.chips}
        onRemove={(key) => setFilters(clearFilter(filters, key))}
        onClearAll={() => setFilters(EMPTY_INVENTORY_FILTERS)}
      />
      {error && <LoadFailure what="el inventario" error={error} onRetry={list.refetch} />}
      {!neverLoaded && (
        <>
          <InventorySummary analytics={list.analytics} isLoading={isLoading} />
          <div className="list-head">
            <h2>Listado</h2>
            {!isLoading && <CountPill count={rows.length} singular="producto" plural="productos" />}
          </div>
          <InventoryBulkBar />
          <InventoryTable
            rows={rows}
            columns={list.columns}
            sorting={list.sorting}
            onSortingChange={list.setSorting}
            isLoading={isLoading}
          />
          {!isLoading && rows.length === 0 && <NoRows isFiltered={list.isFiltered} />}
        </>
      )}
    </>
  )
}

/**
 * No rows can mean two things: the search or filters let nothing through, or there are no products
 * yet. Each gets its own advice, and isFiltered decides between them.
 */
const NoRows = ({ isFiltered }: { isFiltered: boolean }) =>
  isFiltered ? (
    <ReportEmptyState
      icon={SearchX}
      title="Ningún producto coincide"
      hint="Prueba con otra búsqueda o ajusta los filtros."
    />
  ) : (
    <ReportEmptyState
      icon={PackageOpen}
      title="Aún no tienes productos"
      hint='Crea tu primer producto con el botón "Nuevo producto".'
    />
  )
