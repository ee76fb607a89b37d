/*
 * Draws the product list as a table that holds just the rows near the visible part, with two empty
 * rows standing in for the height of the rest. The virtualizer says which indexes to draw, and
 * each becomes a memoized InventoryRow whose cells come from the column definitions. Ticks go to
 * the selection store, sorting goes back to the parent through onSortingChange, and a click on a
 * row opens the product's form or, for a shared product, a notice.
 */
import { useVirtualizer } from "@tanstack/react-virtual"
import { type MouseEvent, memo, useCallback, useMemo, useRef } from "react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { useAlerts } from "../../shell/kit/layers/alerts.tsx"
import { ReportSkeletonRows } from "../../shell/kit/lists/report-rows.tsx"
import { RowCheckbox } from "../../shell/kit/lists/row-checkbox.tsx"
import { SortButton, sortStateOf } from "../../shell/kit/lists/sort-header.tsx"
import { nextSorting, type Sorting } from "../../shell/kit/lists/sorting.ts"
import { useFocusInRows } from "../../shell/kit/lists/use-focus-in-rows.ts"
import { useScrollParent } from "../../shell/kit/lists/use-scroll-parent.ts"
import type { InventoryColumn } from "./inventory-columns.tsx"
import { editProduct, SHARED_READONLY_MSG } from "./product-actions.ts"
import { ProductRowActions } from "./product-row-actions.tsx"
import { SORT_KEYS } from "./product-sorting.ts"
import { useInventoryBulkStore } from "./selection-store.ts"

/**
 * In pixels. The virtualizer and the spacers both reckon with it and no row is measured, so it has
 * to agree with the height the styles give a row; otherwise the list drifts while scrolling.
 */
const INVENTORY_ROW_HEIGHT = 40
/**
 * Extra rows drawn beyond each edge of the view, so that quick scrolling does not show a gap at
 * once.
 */
const OVERSCAN = 12
const SELECTION_WIDTH = 44
const ACTIONS_WIDTH = 50
/** The other columns grow from narrow to wide only after the names have this much. */
const NAME_WIDTH = 400
/**
 * Stands in for the name column, which has no width of its own, when the smallest width of the
 * table is added up.
 */
const NAME_MIN_WIDTH = 150

const ALIGNMENTS = { right: "r", center: "c" }
const alignmentOf = ({ align }: InventoryColumn) => align && ALIGNMENTS[align]

interface Sortable {
  sorting: Sorting
  onSortingChange: (sorting: Sorting) => void
}

/** Draws only the rows in view, however many there are. */
export const InventoryTable = memo(function InventoryTable({
  rows,
  columns,
  isLoading,
  ...sortable
}: Sortable & { rows: NormalizedProduct[]; columns: InventoryColumn[]; isLoading: boolean }) {
  const { selectedIds, select } = useInventoryBulkStore()
  // Each drawn row asks whether it is ticked; a set answers without walking through the whole
  // selection.
  const selected = useMemo(() => new Set(selectedIds), [selectedIds])
  // Counts the ticked rows among those listed, because the selection may also hold products that
  // the present search hides. The head's checkbox compares this count with the rows, not the size
  // of the selection.
  const shownSelected = useMemo(() => rows.filter(({ id }) => selected.has(id)).length, [rows, selected])

  const body = useRef<HTMLTableSectionElement>(null)
  // The page scrolls, not the table. The offset tells the virtualizer how far down the scrolling
  // element the rows begin; without it the wrong rows would be drawn.
  const { scrollElement, offset } = useScrollParent(body)
  const virtualRows = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scrollElement,
    estimateSize: () => INVENTORY_ROW_HEIGHT,
    scrollMargin: offset,
    overscan: OVERSCAN,
  }).getVirtualItems()
  // With 1000 rows and indexes 30 to 64 drawn, 30 lie above and 1000 - 30 - 35 = 935 below, so the
  // spacers are 1200 and 37400 pixels high. With nothing drawn yet, all the rows count as below.
  const above = virtualRows[0]?.index ?? 0
  const below = rows.length - above - virtualRows.length

  // Reads the selection from the store at the moment of the tick. So it needs no dependencies and
  // stays the same function, and ticking one product does not redraw the other memoized rows.
  const toggle = useCallback((product: NormalizedProduct, isTicked: boolean) => {
    const { selectedIds, select } = useInventoryBulkStore.getState()
    select(isTicked ? [...selectedIds, product.id] : selectedIds.filter((id) => id !== product.id), [product])
  }, [])

  // The name adds 0 here and NAME_MIN_WIDTH to the narrow total: the wide total shares out the
  // spare room among the other columns, the narrow one sets the width below which the table stops
  // shrinking.
  const wideTotal = columns.reduce((total, { width }) => total + (width?.[1] ?? 0), 0)
  const narrowTotal = columns.reduce((total, { width }) => total + (width?.[0] ?? NAME_MIN_WIDTH), 0)
  const minWidth = SELECTION_WIDTH + narrowTotal + ACTIONS_WIDTH
  const spacer = (count: number) =>
    count > 0 && <tr aria-hidden className="spacer" style={{ height: count * INVENTORY_ROW_HEIGHT }} />

  return (
    <div className="inventory-table" style={{ minWidth }}>
      <table className="grid-table bleed" aria-rowcount={rows.length + 1} aria-busy={isLoading}>
        <thead>
          <tr>
            <th style={{ width: SELECTION_WIDTH }}>
              <RowCheckbox
                label="Seleccionar todos"
                checked={rows.length > 0 && shownSelected === rows.length}
                indeterminate={shownSelected > 0 && shownSelected < rows.length}
                onChange={(isTicked) => select(isTicked ? rows.map(({ id }) => id) : [], rows)}
              />
            </th>
            {columns.map((column) => (
              <SortableHeader key={column.id} column={column} wideTotal={wideTotal} {...sortable} />
            ))}
            <th style={{ width: ACTIONS_WIDTH }}>
              <span className="sr">Acciones</span>
            </th>
          </tr>
        </thead>
        <tbody ref={body} {...useFocusInRows(rows)}>
          {isLoading && <ReportSkeletonRows columns={columns.length + 2} wideColumn={1} />}
          {spacer(above)}
          {virtualRows.map(({ index }) => {
            // The index is within range because the virtualizer counts these same rows.
            const product = rows[index]!
            return (
              <InventoryRow
                key={product.id}
                product={product}
                position={index + 2}
                columns={columns}
                isSelected={selected.has(product.id)}
                onToggle={toggle}
              />
            )
          })}
          {spacer(below)}
        </tbody>
      </table>
    </div>
  )
})

function SortableHeader({
  column,
  wideTotal,
  sorting,
  onSortingChange,
}: Sortable & { column: InventoryColumn; wideTotal: number }) {
  const { id, header, width, align, desc_first } = column
  // What is left of the container after both edge columns and 400 pixels for the name. Each column
  // gets its share by wide width, kept between its two limits. In a container of 1000 pixels 506
  // are left; with wide widths adding up to 866, the SKU gets 506 * 130 / 866, about 76, within
  // its 72 to 130.
  const room = `(100cqw - ${SELECTION_WIDTH + NAME_WIDTH + ACTIONS_WIDTH}px)`
  // Undefined for a column without a sort key: its head is then plain text and has no aria-sort.
  const state = SORT_KEYS[id] && sortStateOf(sorting, id)
  return (
    <th
      scope="col"
      className={alignmentOf(column)}
      aria-sort={state}
      style={width && { width: `clamp(${width[0]}px, ${room} * ${width[1] / wideTotal}, ${width[1]}px)` }}
    >
      {state ? (
        <SortButton
          state={state}
          label={header}
          alignRight={align === "right"}
          onClick={() => onSortingChange(nextSorting(sorting, id, desc_first))}
        />
      ) : (
        header
      )}
    </th>
  )
}

const InventoryRow = memo(function InventoryRow({
  product,
  position,
  columns,
  isSelected,
  onToggle,
}: {
  product: NormalizedProduct
  /**
   * Place in the whole list, counted from 1 with the head as the first row, so the first product
   * has 2. Screen readers need it because most rows of a long list are absent from the page.
   */
  position: number
  columns: InventoryColumn[]
  isSelected: boolean
  onToggle: (product: NormalizedProduct, isTicked: boolean) => void
}) {
  const { toast } = useAlerts()
  const open = ({ currentTarget, target }: MouseEvent) => {
    // React also passes on clicks from portals opened inside the row; those lie in no cell, find
    // nothing here and are ignored.
    const cell = (target as Element).closest("td")
    // The row's menu and somebody marking a code to copy it are not asking for the form.
    if (!cell || cell === currentTarget.lastElementChild || getSelection()?.toString()) return
    if (product.is_shared) toast.fire({ icon: "info", title: SHARED_READONLY_MSG })
    else editProduct(product, columns[cell.cellIndex - 1]?.field)
  }
  return (
    <tr aria-rowindex={position} aria-selected={isSelected} onClick={open}>
      <td>
        <RowCheckbox
          label={`Seleccionar ${product.name}`}
          checked={isSelected}
          onChange={(isTicked) => onToggle(product, isTicked)}
        />
      </td>
      {columns.map((column) => (
        <td key={column.id} className={alignmentOf(column)}>
          {column.cell(product)}
        </td>
      ))}
      <td className="r">
        <ProductRowActions product={product} />
      </td>
    </tr>
  )
})
