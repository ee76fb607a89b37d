import { DialogTitle, startOnDialog } from "../../../shell/kit/layers/dialog.tsx"
import { TillDialog } from "../../../shell/kit/layers/till-dialog.tsx"
import { TicketViewer } from "../../../tickets/ticket-viewer.tsx"
import { useOpenedTicket } from "../../../tickets/use-opened-ticket.ts"
import type { ViewedCustomer } from "../viewed-customer.ts"
import type { CustomerCreditsController } from "./credits-controller.ts"
import { CustomerCreditsView } from "./customer-credits-view.tsx"

export const CustomerCreditsModal = ({ credits }: { credits: CustomerCreditsController }) =>
  credits.customer && credits.mode && <CreditsDialog {...credits} customer={credits.customer} />

/** Instalments are collected in the ticket's viewer, which refreshes what the customer owes in every window. */
function CreditsDialog({
  customer,
  close,
  handleSelectMode,
}: CustomerCreditsController & { customer: ViewedCustomer }) {
  const { openTicket, viewer } = useOpenedTicket()
  return (
    <TillDialog
      hideClose
      className="customer-dialog max-h-[85vh] w-[672px]"
      onClose={close}
      onOpenAutoFocus={startOnDialog}
    >
      <DialogTitle className="sr">Créditos pendientes de {customer.customerName}</DialogTitle>
      <CustomerCreditsView
        {...customer}
        currentMode="modal"
        onSelectMode={handleSelectMode}
        onOpenCredit={openTicket}
        onClose={close}
      />
      <TicketViewer {...viewer} />
    </TillDialog>
  )
}
