/*
 * Draws the search panel of the till: the field, the message beside it, the switch between grid
 * and list, and the products found. useProductSearch does the work and this part lays out its
 * results. The focus can stay in the field while the arrows move the highlight, which the field
 * announces through the id of the highlighted option. The chosen view is kept as a user
 * preference.
 */
import { CircleAlert, Info, LayoutGrid, List, ScanBarcode, Search } from "lucide-react"
import { Cut } from "../../shell/kit/cut.tsx"
import { ClearSearch } from "../../shell/kit/fields/search-field.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { useUserPref } from "../../shell/use-user-pref.ts"
import { usePOSContext } from "../pos-context.tsx"
import { optionId } from "./product-card.tsx"
import { GridView, ListView, PRODUCT_LIST } from "./product-views.tsx"
import { useProductSearch } from "./use-product-search.ts"

type ProductsView = "grid" | "list"

/**
 * The stored preference may hold something else than the two views: all but "list" counts as the
 * grid.
 */
function useProductSearchViewMode(): [ProductsView, (mode: ProductsView) => void] {
  const [stored, setMode] = useUserPref("pos_search_view", "grid")
  return [stored === "list" ? "list" : "grid", setMode]
}

/**
 * The buttons stand in this order. Each value must be one of ProductsView, since a click hands it
 * to onChange as it is.
 */
const VIEW_MODES = [
  { value: "grid", label: "Vista de cuadros", icon: LayoutGrid },
  { value: "list", label: "Vista de lista", icon: List },
] as const

/**
 * Keeps no state: the pressed button follows mode, so it changes only once the preference has.
 */
function ViewModeToggle({ mode, onChange }: { mode: ProductsView; onChange(mode: ProductsView): void }) {
  return (
    <fieldset className="seg" aria-label="Modo de vista de productos">
      {VIEW_MODES.map(({ value, label, icon: Icon }) => (
        <button
          key={value}
          type="button"
          aria-pressed={value === mode}
          aria-label={label}
          title={label}
          onClick={() => onChange(value)}
        >
          <Icon aria-hidden />
        </button>
      ))}
    </fieldset>
  )
}

/**
 * Keyed by the type of the feedback: a new type of message needs its look here, or there is
 * nothing to draw it with.
 */
const FEEDBACK_LOOKS = {
  success: { tone: "is-good", icon: ScanBarcode },
  error: { tone: "is-bad", icon: CircleAlert },
  hint: { tone: "is-info", icon: Info },
}

export function ProductSearch(props: Parameters<typeof useProductSearch>[0]) {
  // Two modes meet here: the till's own, which decides whether cards mark what is in the cart, and
  // the view's. The ref comes from the context because the scanner and the Ctrl tap work with this
  // same field.
  const { mode: tillMode, searchInputRef } = usePOSContext()
  const [mode, setMode] = useProductSearchViewMode()
  // The field shows searchQuery at once, while the views get settledQuery, the text that their
  // products were filtered by.
  const search = useProductSearch(props)
  const { feedback, filteredProducts } = search
  // The two are different components, so a switch of the view mounts a new list and drops the old
  // one's scroll and measures.
  const View = mode === "grid" ? GridView : ListView
  // Undefined when no row is highlighted or the list is empty; the field then names no active
  // option.
  const highlighted = filteredProducts[search.highlightedIndex]
  // Undefined without feedback: the status element stays in the page, empty, so that screen
  // readers notice when a message is put into it.
  const look = feedback && FEEDBACK_LOOKS[feedback.type]

  return (
    <section className="till-find" aria-label="Productos">
      <div className="top">
        <label className="input">
          <Search aria-hidden />
          <input
            ref={searchInputRef}
            role="combobox"
            aria-expanded={filteredProducts.length > 0}
            aria-controls={filteredProducts.length > 0 ? PRODUCT_LIST : undefined}
            aria-activedescendant={highlighted && optionId(highlighted)}
            autoComplete="off"
            spellCheck={false}
            aria-label="Buscar producto"
            placeholder="Buscar por nombre, código o SKU..."
            value={search.searchQuery}
            onChange={(event) => search.setSearchQuery(event.target.value)}
            onKeyDown={search.createKeyDownHandler(mode === "grid")}
          />
          <span className={joinClasses("scan", look?.tone)} role="status">
            {look && (
              <>
                <look.icon aria-hidden />
                <Cut text={feedback.message} />
              </>
            )}
          </span>
          {search.searchQuery !== "" && <ClearSearch onClear={() => search.setSearchQuery("")} />}
        </label>
        <ViewModeToggle mode={mode} onChange={setMode} />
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
          hint="Aquí salen los que tienen «Disponible para venta»: Catálogos → Productos"
        />
      )}
    </section>
  )
}
