/*
 * Switches the side panel between the cart and the day's tickets. The active tab is held in the
 * POS context, and only the chosen view is mounted, so local state of the other is lost on a
 * switch.
 */
import { DailySales } from "../daily-sales/daily-sales.tsx"
import { usePOSContext } from "../pos-context.tsx"
import { Cart } from "./cart.tsx"

const TABS = [
  { tab: "cart", label: "Carrito" },
  { tab: "sales", label: "Tickets" },
] as const

export function CartPanel() {
  const { activeTab, showTab } = usePOSContext()
  return (
    <>
      <div className="tabs" role="tablist">
        {TABS.map(({ tab, label }) => (
          <button
            key={tab}
            type="button"
            role="tab"
            title={`${label} (F2)`}
            aria-selected={tab === activeTab}
            onClick={() => showTab(tab)}
          >
            {label}
          </button>
        ))}
      </div>
      {activeTab === "cart" ? <Cart /> : <DailySales />}
    </>
  )
}
