/*
 * Shows a single ticket in a separate window, where it can be printed, charged, voided or opened
 * for editing. The address gives the id, the ticket is read into local state, and the same loader
 * runs again after a payment, a void or another change. Payment goes through the shared payment
 * store, whose timestamp of the last payment triggers the reload.
 */
import { useCallback, useEffect, useState } from "react"
import type { TicketView } from "../../../common/sales/ticket-view.ts"
import { bridge } from "../../shell/bridge.ts"
import { ChildWindow } from "../../shell/child-window/child-window.tsx"
import { useWindowParameters } from "../../shell/child-window/window-parameters.ts"
import { useCompanyInfo } from "../../shell/documents/company-info.ts"
import { useTicketActions } from "../../tickets/actions/use-ticket-actions.ts"
import { saleTicketView } from "../../tickets/sale-ticket-view.ts"
import { TicketViewerWindowContent } from "../../tickets/ticket-viewer-content.tsx"
import { readTicket } from "../../tickets/use-live-ticket.ts"
import { PaymentModal } from "../checkout/payment-modal.tsx"
import { usePaymentStore } from "../checkout/payment-store.ts"
import { PostActionDialog } from "../post-action/post-action-dialog.tsx"

/** One ticket in a window of its own. */
export function SaleTicketWindowPage() {
  const saleId = useWindowParameters().id("saleId")
  const [ticket, setTicket] = useState<TicketView>()
  const companyInfo = useCompanyInfo()
  // Until the ticket has been read there is no sale to name, so undefined is passed.
  const selectMode = saleTicketView.useInWindow(ticket && { saleId: ticket.id })
  const { handlePrint } = useTicketActions()
  // Its value is not shown; it serves as a dependency of the effect below, which reads the ticket
  // again when it changes.
  const lastPayment = usePaymentStore((store) => store.last_payment_timestamp)

  const load = useCallback(async () => {
    const read = saleId && (await readTicket(saleId))
    // A read that gives nothing leaves the ticket already on screen in place.
    if (read) setTicket(read)
  }, [saleId])
  // Again after each payment made in this window.
  useEffect(() => void load(), [load, lastPayment])

  // Without a ticket there are no children, the payment dialogs included, so nothing can be
  // charged before the first read succeeds.
  return (
    <ChildWindow waiting="Cargando venta...">
      {ticket && (
        <>
          <TicketViewerWindowContent
            ticket={ticket}
            companyInfo={companyInfo}
            currentMode="window"
            onSelectMode={selectMode}
            onPrint={handlePrint}
            onEdit={() => bridge().pos.openWindow(ticket.id)}
            onVoidSuccess={load}
            onCharge={usePaymentStore.getState().openPaymentModal}
            onTicketChanged={load}
            onClose={() => window.close()}
          />
          <PaymentModal />
          <PostActionDialog />
        </>
      )}
    </ChildWindow>
  )
}
