import { memo, type RefObject, useCallback, useLayoutEffect, useRef, useState } from "react"
import { VirtualList } from "../../shell/kit/lists/virtual-list.tsx"
import type { POSProduct } from "./pos-product.ts"
import { ProductCard, ProductRow } from "./product-card.tsx"

/** The id of either view, for the search field that works it. */
export const PRODUCT_LIST = "till-products"

const GRID_CARD_GAP = 16
/** Above and below the cards, for the ring of the highlighted one. */
const GRID_RING_ROOM = 4
const GRID_MIN_CARD_WIDTH = 220
const GRID_MIN_COLUMNS = 2
const GRID_MAX_COLUMNS = 6
const GRID_DEFAULT_COLUMNS = 5
/** Every card is as high as the next, whatever it says. All heights include the gap. */
const GRID_ROW_HEIGHT = 180 + GRID_CARD_GAP
/** With a picture that still tells the products apart. */
const GRID_MIN_ROW_HEIGHT = 152 + GRID_CARD_GAP
const ROW_HEIGHT = 80

const listRowHeight = () => ROW_HEIGHT

export function columnsForWidth(width: number): number {
  const fitting = Math.floor((width + GRID_CARD_GAP) / (GRID_MIN_CARD_WIDTH + GRID_CARD_GAP))
  return Math.min(Math.max(fitting, GRID_MIN_COLUMNS), GRID_MAX_COLUMNS)
}

/** Three whole rows on a small monitor, whatever a title bar and a taskbar take of it. */
function rowHeightFor(height: number): number {
  const third = Math.floor((height + GRID_CARD_GAP - GRID_RING_ROOM) / 3)
  return third < GRID_MIN_ROW_HEIGHT ? GRID_ROW_HEIGHT : Math.min(third, GRID_ROW_HEIGHT)
}

function useGridMeasures(container: RefObject<HTMLElement | null>) {
  const [columns, setColumns] = useState(GRID_DEFAULT_COLUMNS)
  const [height, setHeight] = useState(GRID_ROW_HEIGHT)
  useLayoutEffect(() => {
    const element = container.current!
    const measure = () => {
      setColumns(columnsForWidth(element.offsetWidth))
      setHeight(rowHeightFor(element.offsetHeight))
    }
    measure()
    const watcher = new ResizeObserver(measure)
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [container])
  return { columns, rowHeight: useCallback(() => height, [height]) }
}

interface ViewProps {
  filteredProducts: POSProduct[]
  /** The text that the products were filtered by. */
  searchQuery: string
  highlightedIndex: number
  /** Whether a card tells how much of its product is in the cart. */
  marksCart: boolean
  handleProductClick(product: POSProduct): void
}

export const GridView = memo(
  ({ filteredProducts, searchQuery, highlightedIndex, marksCart, handleProductClick }: ViewProps) => {
    const scroller = useRef<HTMLDivElement>(null)
    const { columns, rowHeight } = useGridMeasures(scroller)
    return (
      <VirtualList
        scrollRef={scroller}
        className="product-grid"
        id={PRODUCT_LIST}
        aria-label="Productos"
        style={{ "--columns": columns }}
        count={Math.ceil(filteredProducts.length / columns)}
        rowHeight={rowHeight}
        overscan={5}
        highlightedRow={Math.floor(highlightedIndex / columns)}
        subject={searchQuery}
      >
        {(row) =>
          filteredProducts.slice(row * columns, (row + 1) * columns).map((product, column) => (
            // By place: other results then fill the cards that are there, which costs less than new ones.
            <ProductCard
              key={column}
              product={product}
              isHighlighted={row * columns + column === highlightedIndex}
              marksCart={marksCart}
              onClick={handleProductClick}
            />
          ))
        }
      </VirtualList>
    )
  },
)

export const ListView = memo(
  ({ filteredProducts, searchQuery, highlightedIndex, handleProductClick }: ViewProps) => (
    <VirtualList
      id={PRODUCT_LIST}
      className="product-list"
      aria-label="Productos"
      count={filteredProducts.length}
      rowHeight={listRowHeight}
      rowKey={(row) => filteredProducts[row]!.id}
      highlightedRow={highlightedIndex}
      subject={searchQuery}
    >
      {(row) => (
        <ProductRow
          product={filteredProducts[row]!}
          isHighlighted={row === highlightedIndex}
          onClick={handleProductClick}
        />
      )}
    </VirtualList>
  ),
)
