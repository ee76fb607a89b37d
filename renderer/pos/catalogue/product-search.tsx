import { CircleAlert, LayoutGrid, List, type LucideIcon, ScanBarcode, Search } from "lucide-react"
import { Cut } from "../../shell/kit/cut.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { useUserPref } from "../../shell/use-user-pref.ts"
import { usePOSContext } from "../pos-context.tsx"
import { GridView, ListView } from "./product-views.tsx"
import { useProductSearch } from "./use-product-search.ts"

type ProductsView = "grid" | "list"

function useProductSearchViewMode(): [ProductsView, (mode: ProductsView) => void] {
  const [stored, setMode] = useUserPref("pos_search_view", "grid")
  return [stored === "list" ? "list" : "grid", setMode]
}

const iconOf = (Icon: LucideIcon, label: string) => (
  <span role="img" aria-label={label} title={label}>
    <Icon aria-hidden />
  </span>
)

const VIEW_MODES = [
  { value: "grid", label: iconOf(LayoutGrid, "Vista de cuadros") },
  { value: "list", label: iconOf(List, "Vista de lista") },
] as const

const ViewModeToggle = ({ mode, onChange }: { mode: ProductsView; onChange(mode: ProductsView): void }) => (
  <SegmentedControl
    ariaLabel="Modo de vista de productos"
    options={VIEW_MODES}
    value={mode}
    onChange={onChange}
  />
)

export function ProductSearch(props: Parameters<typeof useProductSearch>[0]) {
  const { mode: tillMode, searchInputRef } = usePOSContext()
  const [mode, setMode] = useProductSearchViewMode()
  const search = useProductSearch(props)
  const { scanFeedback, filteredProducts } = search
  const View = mode === "grid" ? GridView : ListView
  const FeedbackIcon = scanFeedback?.type === "success" ? ScanBarcode : CircleAlert

  return (
    <section className="till-find" aria-label="Productos">
      <div className="top">
        <label className="input">
          <Search aria-hidden />
          <input
            ref={searchInputRef}
            autoComplete="off"
            spellCheck={false}
            aria-label="Buscar producto"
            placeholder="Buscar por nombre, código o SKU..."
            value={search.searchQuery}
            onChange={(event) => search.setSearchQuery(event.target.value)}
            onKeyDown={search.createKeyDownHandler(mode === "grid")}
          />
        </label>
        <ViewModeToggle mode={mode} onChange={setMode} />
      </div>
      <div
        className={joinClasses("scan", scanFeedback?.type === "success" ? "is-good" : "is-bad")}
        role="status"
      >
        {scanFeedback && (
          <>
            <FeedbackIcon aria-hidden />
            <Cut text={scanFeedback.message} />
          </>
        )}
      </div>
      {filteredProducts.length > 0 ? (
        <View
          filteredProducts={filteredProducts}
          highlightedIndex={search.highlightedIndex}
          marksCart={tillMode === "retail"}
          handleProductClick={search.handleProductClick}
          searchQuery={search.settledQuery}
        />
      ) : (
        <ReportEmptyState
          icon={Search}
          className="my-auto"
          title={
            search.searchQuery
              ? "No se encontraron productos"
              : "Escribe para buscar productos o escanea un código de barras"
          }
        />
      )}
    </section>
  )
}
