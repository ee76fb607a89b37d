/*
 * Draws an order's products as a collapsible section: a table of name, quantity, unit price and
 * amount, with the order's total below it. While closed, a short preview and the total stand in
 * the heading instead. Whether it is open is kept in window storage under one shared key, so an
 * order drawn later starts the way the last toggle left things.
 */
import { Package } from "lucide-react"
import { useState } from "react"
import { capitalize } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { AgentOrder } from "../../../common/sales/agent-orders.ts"
import { CollapsibleSection } from "../../shell/kit/sections/collapsible-section.tsx"
import { readStored, writeStored } from "../../shell/window-storage.ts"
import { itemsPreview, productCount, quantityLabel } from "./order-labels.ts"

/** "1" while the products are shown, for all orders alike. */
const ITEMS_OPEN_KEY = "agent-orders:items-open"

export function AgentOrderItems({ order }: { order: AgentOrder }) {
  // The table keys its rows by position, so two lines of the same product don't clash.
  const { items } = order
  // The table renames a line's own total to amount, so that it doesn't hide this one.
  const total = formatCurrency(order.total)
  // Storage is read once, when the section mounts. Anything but "1", nothing stored included,
  // starts it closed.
  const [isOpen, setOpen] = useState(() => readStored(ITEMS_OPEN_KEY) === "1")
  const remember = (opened: boolean) => {
    setOpen(opened)
    writeStored(ITEMS_OPEN_KEY, opened ? "1" : "0")
  }
  return (
    <CollapsibleSection
      icon={Package}
      title={`Productos · ${productCount(order)}`}
      subtitle={!isOpen && itemsPreview(items, 3)}
      trailing={!isOpen && <b className="money">{total}</b>}
      defaultOpen={isOpen}
      onOpenChange={remember}
    >
      <div className="order-items">
        <table className="grid-table">
          <caption className="sr">Productos del pedido</caption>
          <thead>
            <tr>
              <th>Producto</th>
              <th className="r">Cant.</th>
              <th className="r">V. unit</th>
              <th className="r">Total</th>
            </tr>
          </thead>
          <tbody>
            {items.map(({ name, quantity, unit_price, total: amount }, line) => (
              <tr key={line}>
                <td title={name}>
                  <span className="line-clamp-2">{capitalize(name.toLowerCase())}</span>
                </td>
                <td className="r money">{quantityLabel(quantity)}</td>
                <td className="r money">{formatCurrency(unit_price)}</td>
                <td className="r money">{formatCurrency(amount)}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      <p className="order-sum">
        Total · {productCount(order)} <b className="money">{total}</b>
      </p>
    </CollapsibleSection>
  )
}
