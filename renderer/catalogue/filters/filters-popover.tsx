/*
 * Shows the filter button and, in a popover, the controls that edit the filters. The filters live
 * with the caller: each control builds a complete new filters object and hands it up through
 * onChange, and the new values and result counts come back as props. Only whether the panel is
 * open is kept here.
 */
import { SlidersHorizontal } from "lucide-react"
import { type ReactNode, useEffect, useRef, useState } from "react"
import { formatCount, formatNumber } from "../../../common/formats/numbers.ts"
import { Button } from "../../shell/kit/button.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { Popover, PopoverContent, PopoverTrigger } from "../../shell/kit/layers/popover.tsx"
import { FacetChips } from "./facet-chips.tsx"
import type { Facets } from "./facets.ts"
import {
  clearFilter,
  countActiveFilters,
  EMPTY_INVENTORY_FILTERS,
  type FilterKey,
  type InventoryFilters,
  isFilterActive,
  STATUS_OPTIONS,
  STOCK_CLASSES,
  YES_NO_OPTIONS,
} from "./inventory-filters.ts"
import { RangeField } from "./range-field.tsx"

/**
 * Handed down whole from the popover to Sections and on to each Section, so all of them read and
 * replace the same filters.
 */
interface Editing {
  filters: InventoryFilters
  /**
   * Receives the complete filters, not just the part that changed.
   */
  onChange: (filters: InventoryFilters) => void
}

/** Every change takes effect at once; the button at the foot only closes. */
export function InventoryFiltersPopover({
  facets,
  resultCount,
  totalCount,
  ...editing
}: Editing & { facets: Facets; resultCount: number; totalCount: number }) {
  const [open, setOpen] = useState(false)
  const trigger = useRef<HTMLButtonElement>(null)
  // Counts filters, not chosen values: three selected categories add 1.
  const count = countActiveFilters(editing.filters)

  // The panel does not stay behind when the page scrolls its button away.
  useEffect(() => {
    // Nothing is observed while the panel is closed.
    if (!open) return
    // A batch can hold several entries in order of time, so the last one tells where the button is
    // now. Out of view, it closes the panel.
    const observer = new IntersectionObserver((seen) => seen.at(-1)?.isIntersecting || setOpen(false))
    // The button is rendered whether the panel is open or not, so the ref is filled when effects
    // run. Observing brings a first report, which changes nothing while the button is in view.
    observer.observe(trigger.current!)
    // Runs on closing and on unmount, so an old observer cannot close a panel that is opened
    // later.
    return () => observer.disconnect()
  }, [open])

  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger asChild>
        <Button
          ref={trigger}
          variant="outline"
          className={joinClasses((open || count > 0) && "on")}
          aria-label={count > 0 ? `Filtros (${formatCount(count, "activo", "activos")})` : "Filtros"}
        >
          <SlidersHorizontal aria-hidden />
          Filtros
          {count > 0 && <span className="badge after:content-[attr(data-count)]" data-count={count} />}
        </Button>
      </PopoverTrigger>
      <PopoverContent align="start" sideOffset={6} className="filter-panel" aria-label="Filtros">
        <header>
          <div>
            <h2>Filtros</h2>
            <p className="fine-print" aria-live="polite">
              {formatNumber(resultCount)} de {formatNumber(totalCount)} productos
            </p>
          </div>
          <Button
            variant="ghost"
            size="sm"
            disabled={count === 0}
            onClick={() => editing.onChange(EMPTY_INVENTORY_FILTERS)}
          >
            Restablecer todo
          </Button>
        </header>
        <Sections facets={facets} {...editing} />
        <footer>
          <Button className="w-full" onClick={() => setOpen(false)}>
            {resultCount === 0
              ? "Ningún producto coincide"
              : `Ver ${formatCount(resultCount, "producto", "productos")}`}
          </Button>
        </footer>
      </PopoverContent>
    </Popover>
  )
}

/**
 * Lays out the groups of controls and ties each control to its filter. The keys given to a Section
 * must name the filters its controls edit, because its mark and its reset work from them: a key
 * left out would be neither marked as set nor cleared.
 */
function Sections({ facets, ...editing }: Editing & { facets: Facets }) {
  const { filters, onChange } = editing
  // Takes value and setter from one key, so the two cannot drift apart and the compiler checks
  // their type. bind("cost") gives filters.cost and a setter that replaces only cost.
  const bind = <Key extends FilterKey>(key: Key) => ({
    value: filters[key],
    // The spread carries the other filters along, since onChange replaces the whole object.
    onChange: (value: InventoryFilters[Key]) => onChange({ ...filters, [key]: value }),
  })
  // Stock and margin accept negative ends; price and cost do not ask for them. FacetChips names
  // its value "selected", so it takes only onChange from bind.
  return (
    <div className="sections">
      <Section
        title="Estado"
        description="Muestra también los productos archivados."
        keys={["status"]}
        {...editing}
      >
        <SegmentedControl
          size="sm"
          ariaLabel="Estado del producto"
          options={STATUS_OPTIONS}
          {...bind("status")}
        />
      </Section>
      <Section title="Disponibilidad" keys={["sellable", "purchasable"]} {...editing}>
        <div className="yes-no">
          Disponible para venta (POS)
          <SegmentedControl
            size="sm"
            ariaLabel="Disponible para venta"
            options={YES_NO_OPTIONS}
            {...bind("sellable")}
          />
        </div>
        <div className="yes-no">
          Disponible para compra
          <SegmentedControl
            size="sm"
            ariaLabel="Disponible para compra"
            options={YES_NO_OPTIONS}
            {...bind("purchasable")}
          />
        </div>
      </Section>
      <Section title="Existencias" keys={["stock_status", "stock"]} {...editing}>
        <SegmentedControl
          size="sm"
          ariaLabel="Existencias"
          options={STOCK_CLASSES}
          {...bind("stock_status")}
        />
        <RangeField label="Cantidad en stock" allowNegative decimalScale={3} {...bind("stock")} />
      </Section>
      <Section
        title="Precios y margen"
        description="Sobre el precio principal de cada producto."
        keys={["sale_price", "cost", "margin"]}
        {...editing}
      >
        <RangeField label="Precio de venta" prefix="$ " {...bind("sale_price")} />
        <RangeField label="Costo unitario" prefix="$ " {...bind("cost")} />
        <RangeField label="Margen" suffix=" %" allowNegative {...bind("margin")} />
      </Section>
      <Section title="Categoría" keys={["category_ids"]} {...editing}>
        <FacetChips
          label="Categorías"
          options={facets.categories}
          emptyHint="No hay productos con categoría."
          selected={filters.category_ids}
          onChange={bind("category_ids").onChange}
        />
      </Section>
      <Section title="Empaque" keys={["packaging_ids"]} {...editing}>
        <FacetChips
          label="Empaques"
          options={facets.packagings}
          emptyHint="No hay productos con empaque."
          selected={filters.packaging_ids}
          onChange={bind("packaging_ids").onChange}
        />
      </Section>
    </div>
  )
}

function Section({
  title,
  description,
  keys,
  filters,
  onChange,
  children,
}: Editing & { title: string; description?: string; keys: FilterKey[]; children: ReactNode }) {
  // One active key is enough: a minimum stock of 5 marks "Existencias" even with stock_status at
  // "any".
  const isActive = keys.some((key) => isFilterActive(filters, key))
  // The reset runs clearFilter over the keys, each step starting from the result of the one
  // before, and calls onChange once. For "Disponibilidad" that restores sellable, then
  // purchasable. Separate calls for each key would all start from the same filters, and the last
  // would bring back what the others had cleared.
  return (
    <section aria-label={title}>
      <header>
        <h3>
          {title}
          {isActive && <i className="set-mark" aria-hidden />}
        </h3>
        {isActive && (
          <Button
            variant="link"
            className="text-xs"
            aria-label={`Restablecer ${title}`}
            onClick={() => onChange(keys.reduce(clearFilter, filters))}
          >
            Restablecer
          </Button>
        )}
        {description && <p className="fine-print">{description}</p>}
      </header>
      {children}
    </section>
  )
}
