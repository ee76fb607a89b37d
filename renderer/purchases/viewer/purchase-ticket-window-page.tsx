/*
 * Fills a separate window with the purchase named in the window's parameters. The same loader and
 * content serve here as in the dialog, but closing means closing the window itself, and the mode
 * is fixed to "window".
 */
import { ChildWindow } from "../../shell/child-window/child-window.tsx"
import { useWindowParameters } from "../../shell/child-window/window-parameters.ts"
import { usePurchaseById } from "../purchase-service.ts"
import { LivePurchase } from "./live-purchase.tsx"
import { PurchaseTicketContent } from "./purchase-ticket-content.tsx"
import { purchaseTicketView } from "./purchase-ticket-view.ts"

const close = () => window.close()

/** One purchase in a window of its own. */
export function PurchaseTicketWindowPage() {
  const { id, flag } = useWindowParameters()
  const purchaseId = id("purchaseId")
  // Hooks can't be skipped, so without a purchase id this one and the query below are still
  // called, with null.
  const selectMode = purchaseTicketView.useInWindow(purchaseId ? { purchaseId } : null)
  const reading = usePurchaseById(purchaseId ?? null)
  return (
    <ChildWindow waiting="Cargando compra...">
      <LivePurchase reading={reading} onClose={close}>
        {(purchase) => (
          <PurchaseTicketContent
            purchase={purchase}
            autoOpenPayment={flag("autoOpenPayment")}
            currentMode="window"
            onSelectMode={selectMode}
            onClose={close}
          />
        )}
      </LivePurchase>
    </ChildWindow>
  )
}
