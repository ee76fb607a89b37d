import { bridge } from "../../shell/bridge.ts"
import { detachableView } from "../../shell/child-window/detachable-view.ts"

/** A purchase shows in a dialog or in a window of its own. */
export const purchaseTicketView = detachableView<{ purchaseId: number; autoOpenPayment?: boolean }>({
  preference: "pos_purchase_ticket_view",
  modes: ["modal"],
  openWindow: ({ purchaseId, autoOpenPayment = false }) =>
    bridge().purchaseTicket.openWindow(purchaseId, { autoOpenPayment }),
  switchToInApp: ({ purchaseId }) => bridge().purchaseTicket.switchToInApp({ purchaseId }),
  onOpenInApp: (listener) => bridge().purchaseTicket.onOpenInApp(listener),
})
