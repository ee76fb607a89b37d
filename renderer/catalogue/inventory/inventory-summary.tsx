/*
 * Lays out three figures of the inventory in a strip: how many products there are, what their
 * stock is worth and how many have run out. The figures arrive finished in InventoryAnalytics and
 * are merely formatted here. The last one is marked as soon as it is above zero.
 */
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import type { InventoryAnalytics } from "./inventory-figures.ts"

export const InventorySummary = ({
  analytics: { products_count, inventory_cost, out_of_stock_count },
  isLoading,
}: {
  analytics: InventoryAnalytics
  isLoading: boolean
}) => (
  <StatStrip
    ariaLabel="Resumen del inventario"
    isLoading={isLoading}
    items={[
      {
        label: "Productos registrados",
        value: formatNumber(products_count),
        hint: "referencias en inventario",
      },
      {
        label: "Valorización del inventario",
        value: formatCurrency(inventory_cost),
        hint: "costo del stock disponible",
        valueClassName: "money",
      },
      {
        label: "Sin existencias",
        value: formatNumber(out_of_stock_count),
        hint: "con stock agotado",
        valueClassName: out_of_stock_count > 0 ? "is-due" : undefined,
      },
    ]}
  />
)
