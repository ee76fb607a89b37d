/*
 * Shows the dialog that compares what suppliers charged for one product. The store says which
 * product is open, the query brings its last purchases, and rankSuppliers puts them in order and
 * sums them up. Choosing a supplier's card opens the panel with its history below the cards, and
 * at most one is open at a time.
 */
import { Boxes, Info, ShoppingBag } from "lucide-react"
import { useMemo, useState } from "react"
import type { PriceComparison } from "../../../common/catalogue/product-histories.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { FormDialog } from "../../shell/forms/form-dialog.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { usePriceComparison } from "./insight-queries.ts"
import { usePriceComparisonStore } from "./insight-stores.ts"
import { rankSuppliers } from "./price-ranking.ts"
import { SupplierCard } from "./supplier-card.tsx"
import { SupplierHistoryPanel } from "./supplier-history-panel.tsx"

/** What each supplier charged for a product the last time. */
export function PriceComparisonModal() {
  // The store both opens the dialog and holds the product's id as its subject. The comparison is
  // mounted only with a subject, so nothing is requested while there is none.
  const store = usePriceComparisonStore()
  return (
    <FormDialog
      store={store}
      title="Comparar precios"
      description="Última compra registrada por proveedor"
      className="w-[920px]"
    >
      {store.subject && <Comparison productId={store.subject} />}
    </FormDialog>
  )
}

/**
 * The hook is called while the props are built, on every render and under no condition, as hooks
 * require. Suppliers is rendered only once there is data, so its own hooks never deal with a
 * missing comparison.
 */
const Comparison = ({ productId }: { productId: number }) => (
  <Loaded
    query={usePriceComparison(productId)}
    what="el historial de compras"
    waiting={
      <p role="status" className="quiet grid h-48 place-content-center justify-items-center gap-3 text-sm">
        <Spinner />
        Consultando historial de compras…
      </p>
    }
  >
    {(comparison) => <Suppliers comparison={comparison} />}
  </Loaded>
)

function Suppliers({ comparison }: { comparison: PriceComparison }) {
  // The memo also keeps the ranked objects the same between renders, until a new comparison
  // arrives.
  const { ranked, bestPrice, avgPrice, worstPrice } = useMemo(() => rankSuppliers(comparison), [comparison])
  // Holds an id and not the supplier itself, since a new answer brings new objects. Undefined
  // means that no card is open.
  const [selectedSupplierId, select] = useState<number>()
  // Looked up on each render: if a new answer no longer has that supplier, the panel closes by
  // itself. The result is one of the ranked objects, which lets the cards compare by identity
  // below.
  const selected = ranked.find(({ supplier_id }) => supplier_id === selectedSupplierId)
  // With no supplier there is just the empty notice. With one there is its card but no summary, as
  // best, average and highest would be the same price; the summary needs two. A click on the open
  // card closes it. The panel has the supplier as its key, so changing supplier mounts a new panel
  // and keeps no state of the last one. It takes the product's id from the answer, not the one the
  // dialog was opened with.
  return (
    <div className="grid grid-cols-1 gap-4">
      <ComparedProduct {...comparison} />
      {ranked.length === 0 && (
        <ReportEmptyState
          icon={ShoppingBag}
          title="Sin historial de compras"
          hint="Este producto aún no ha sido comprado a ningún proveedor. Cuando se registren compras aparecerán aquí."
        />
      )}
      {ranked.length > 1 && (
        <StatStrip
          ariaLabel="Resumen de precios"
          items={[
            { label: "Mejor precio", value: formatCurrency(bestPrice), valueClassName: "is-good" },
            { label: "Precio promedio", value: formatCurrency(avgPrice) },
            { label: "Mayor precio", value: formatCurrency(worstPrice), valueClassName: "is-due" },
          ]}
        />
      )}
      <div className="price-cards">
        {ranked.map((supplier, index) => (
          <SupplierCard
            key={supplier.supplier_id}
            supplier={supplier}
            unit={comparison.product.packaging?.name.toLowerCase() ?? "unidad"}
            index={index}
            isSelected={supplier === selected}
            onClick={() => select(supplier === selected ? undefined : supplier.supplier_id)}
          />
        ))}
      </div>
      {selected && (
        <SupplierHistoryPanel
          key={selected.supplier_id}
          productId={comparison.product.id}
          supplier={selected}
          onClose={() => select(undefined)}
        />
      )}
    </div>
  )
}

/**
 * Names the product that the prices belong to. When the answer was resolved to the parent, a badge
 * says that these are the prices of the base product, since the person may have opened the dialog
 * from a presentation.
 */
const ComparedProduct = ({ product: { name, sku_code, packaging }, resolved_to_parent }: PriceComparison) => (
  <div className="flex flex-wrap items-center gap-2 text-sm">
    <b className="font-semibold">{name}</b>
    {sku_code && <Badge className="font-mono"># {sku_code}</Badge>}
    {packaging && (
      <span className="quiet inline-flex items-center gap-1.5">
        <Boxes aria-hidden className="size-4" />
        {packaging.name}
      </span>
    )}
    {resolved_to_parent && (
      <Badge tone="due">
        <Info aria-hidden className="size-3.5" />
        Precios del producto base
      </Badge>
    )}
  </div>
)
