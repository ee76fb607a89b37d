import { PaymentModal } from "../../pos/checkout/payment-modal.tsx"
import { usePaymentStore } from "../../pos/checkout/payment-store.ts"
import { PostActionDialog } from "../../pos/post-action/post-action-dialog.tsx"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { TicketViewer } from "../../tickets/ticket-viewer.tsx"
import { useOpenedTicket } from "../../tickets/use-opened-ticket.ts"

/**
 * For a report whose rows open their ticket: `openTicket(id)`, and `<ReportTicket {...viewer} />` once on the page.
 * A report needs no more to stay true: whatever is done to the ticket refreshes every read of "tickets".
 */
export const useReportTicket = (what: "ticket" | "préstamo" = "ticket") =>
  useOpenedTicket((reply) => void alertFailure(reply, `No se pudo cargar el detalle del ${what}`))

/** The viewer with all that its actions need: the checkout for an order, and what follows a payment. */
export const ReportTicket = (viewer: ReturnType<typeof useReportTicket>["viewer"]) => (
  <>
    <TicketViewer
      {...viewer}
      onCharge={(ticket) => {
        viewer.onClose()
        usePaymentStore.getState().openPaymentModal(ticket)
      }}
    />
    <PaymentModal />
    <PostActionDialog />
  </>
)
