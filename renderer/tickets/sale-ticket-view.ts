import { bridge } from "../shell/bridge.ts"
import { detachableView } from "../shell/child-window/detachable-view.ts"

/** A ticket shows in a dialog or in a window of its own. */
export const saleTicketView = detachableView<{ saleId: number }>({
  preference: "sale_ticket_view",
  modes: ["modal"],
  openWindow: ({ saleId }) => bridge().saleTicket.openWindow(saleId),
  switchToInApp: (ticket) => bridge().saleTicket.switchToInApp(ticket),
  onOpenInApp: (listener) => bridge().saleTicket.onOpenInApp(listener),
})
