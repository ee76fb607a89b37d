/*
 * Lists the products of one grouping in a panel, with their count and a message when there are
 * none. The rows are virtualized: the scrolling element tells which part is in view, and only
 * those rows and a few around them are in the DOM. Each row joins two sources by product id, the
 * summary that the grouping's query gives and the same product in the catalogue, which knows the
 * kind of product, its packaging label and the stock to display.
 */
import type { UseQueryResult } from "@tanstack/react-query"
import { useVirtualizer } from "@tanstack/react-virtual"
import { PackageOpen, X } from "lucide-react"
import { type ReactNode, useMemo, useRef } from "react"
import type { NormalizedProduct, ProductSummaryRow } from "../../../common/catalogue/products.ts"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { formatPackagingLabel } from "../../shell/catalogue/packaging-label.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { ProductThumb } from "../../shell/kit/product-image.tsx"
import { useProducts } from "../product-service.ts"

const inTheMiddle = (content: ReactNode) => (
  <div className="grid min-h-48 place-items-center p-4">{content}</div>
)

export function RelatedProductsPanel({
  title,
  query,
  emptyMessage,
  onClose,
}: {
  title: string
  /**
   * Handed over whole, so that Loaded can tell waiting and failure from an answer. Only an answer
   * without products leads to emptyMessage.
   */
  query: UseQueryResult<ProductSummaryRow[]>
  emptyMessage: string
  onClose: () => void
}) {
  return (
    <section className="panel related-products" aria-label={title}>
      <header>
        <div className="min-w-0 flex-1">
          <Cut as="h2" text={title} />
          <p className="min-h-4">
            {query.data && formatCount(query.data.length, "producto asociado", "productos asociados")}
          </p>
        </div>
        <IconButton icon={X} label="Cerrar panel de productos asociados" onClick={onClose} />
      </header>
      <Loaded query={query} what="la lista" failed={inTheMiddle}>
        {(products) =>
          products.length > 0 ? (
            <ProductRows products={products} />
          ) : (
            inTheMiddle(<ReportEmptyState icon={PackageOpen} title="Sin productos" hint={emptyMessage} />)
          )
        }
      </Loaded>
    </section>
  )
}

/** A packaging such as "Unidad" has nearly the whole catalogue. */
function ProductRows({ products }: { products: ProductSummaryRow[] }) {
  const { data: catalogue } = useProducts()
  // Scrolling draws this component again and again, so the index by id is built only when the
  // catalogue changes. A product that is not in it, or not yet, gives undefined, and ProductRow
  // copes with that.
  const listed = useMemo(() => new Map(catalogue.map((product) => [product.id, product])), [catalogue])
  const scroller = useRef<HTMLDivElement>(null)
  const rows = useVirtualizer({
    count: products.length,
    getScrollElement: () => scroller.current,
    // A presentation has one line of text more, hence 72 pixels instead of 56. Rows are not
    // measured after drawing, so these are their final heights: three plain products and one
    // presentation make a list of 3 × 56 + 72 = 240. A row that gains or loses a line needs a new
    // number here.
    estimateSize: (index) => (products[index]!.parent ? 72 : 56),
    overscan: 8,
  })
  // The list is as tall as all rows together, which gives the scrollbar its true length, and each
  // drawn row is moved to its own start: after two plain products the third begins at 112 pixels.
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
    <div ref={scroller} className="rows" tabIndex={0}>
      <ul style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ index, start, size }) => (
          <li key={products[index]!.id} style={{ height: size, transform: `translateY(${start}px)` }}>
            <ProductRow product={products[index]!} listed={listed.get(products[index]!.id)} />
          </li>
        ))}
      </ul>
    </div>
  )
}

function ProductRow({
  product: { name, parent, sku_code, bar_code, packaging, cost, stock },
  listed,
}: {
  product: ProductSummaryRow
  /** The row has neither the stock that a base or a recipe gives nor a readable name for a variable measure. */
  listed: NormalizedProduct | undefined
}) {
  // A presentation takes its label from the catalogue, any other product from its own summary.
  const measure = parent ? formatPackagingLabel(listed?.packaging) : packaging?.name
  // Products that are neither a presentation nor a combo show the stock of the summary. The others
  // show stock_display from the catalogue, or nothing while they have no row there.
  const hasOwnStock = !parent && listed?.product_type !== "COMBO"
  // Parts without a value are dropped before joining, so no separator is left over: SKU "A1", no
  // bar code and the packaging "Unidad" give "SKU: A1 · Empaque: Unidad".
  const details = [
    sku_code && `SKU: ${sku_code}`,
    bar_code && `Cód: ${bar_code}`,
    measure && `Empaque: ${measure}`,
  ]
    .filter(Boolean)
    .join(" · ")
  return (
    <>
      <ProductThumb name={name} />
      <div className="min-w-0 flex-1">
        <div className="product" title={name}>
          <Cut text={name} />
          {parent && <Badge tone="info">Presentación</Badge>}
        </div>
        {parent && <Cut as="p" className="fine-print" text={`Presentación de ${parent.name}`} />}
        <Cut as="p" className="fine-print" text={details} />
      </div>
      <div className="text-right">
        <b className="money font-semibold">{formatCurrency(cost)}</b>
        <p className="fine-print">
          {hasOwnStock
            ? `${formatNumber(stock, 3)} unid.`
            : listed && `${formatNumber(listed.stock_display)} disp.`}
        </p>
      </div>
    </>
  )
}
