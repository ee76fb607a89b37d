/*
 * Assembles the ticket viewer's body and holds what its parts share: the selected document, the
 * notes switch and whether sharing is open. Two readings feed it. The live ticket steers actions,
 * permissions and balances, while displayOf picks from it, the reading with notes and the selected
 * key what the receipt shows and sharing sends. Deleting a payment or paying an instalment reloads
 * the ticket and then announces the change to the rest of the program and to the host.
 */
import { useEffect, useState } from "react"
import type { TicketView } from "../../common/sales/ticket-view.ts"
import { bridge } from "../shell/bridge.ts"
import type { ReceiptCompanyInfo } from "../shell/documents/company-info.ts"
import { alertFailure } from "../shell/forms/alert-failure.ts"
import { Loaded } from "../shell/forms/loaded.tsx"
import type { ViewMode } from "../shell/kit/sections/view-mode-toggle.tsx"
import { useRefreshPOSData } from "../shell/operations/refresh.ts"
import { sendOnceByBridge } from "../shell/operations/send-once.ts"
import { usePermissions } from "../shell/profile/permissions.ts"
import { useProfile } from "../shell/profile/profile.ts"
import { type ChargeHandler, TicketActions } from "./actions/ticket-actions.tsx"
import type { PrintHandler } from "./actions/use-ticket-actions.ts"
import { displayOf, documentKey } from "./displayed-ticket.ts"
import { HeroHeader } from "./hero-header.tsx"
import { TicketInfoPanel } from "./info-panel/ticket-info-panel.tsx"
import { InstallmentModal } from "./installment/installment-modal.tsx"
import { useInstallmentStore } from "./installment/installment-store.ts"
import { TicketReceipt } from "./receipt/ticket-receipt.tsx"
import { ShareTicketModal } from "./share/share-ticket-modal.tsx"
import {
  DeliveryButton,
  DeliveryInfoCard,
  DeliveryLater,
  IncludeNotesCheckbox,
  TicketNoteCard,
  useDelivery,
} from "./ticket-cards.tsx"
import { shownTicketNumber } from "./ticket-labels.ts"
import {
  canReverseSalePayments,
  creditBalanceOf,
  hasPendingCredit,
  isAssignedViewer,
} from "./ticket-standing.ts"
import { useLiveTicket, WITH_NOTES } from "./use-live-ticket.ts"

interface ContentProps {
  /**
   * Only the starting point: everything below works with the live ticket obtained from it.
   */
  ticket: TicketView
  companyInfo: ReceiptCompanyInfo | null
  currentMode: ViewMode
  onSelectMode: (mode: ViewMode) => void
  /**
   * Gets the ticket's id, the notes switch and, for a print consolidated up to a note, that note's
   * id.
   */
  onPrint: PrintHandler
  onEdit: () => void
  onVoidSuccess: () => void
  onCharge?: ChargeHandler
  onConvertToSale?: ChargeHandler
  /** In place of the viewer's own instalment dialog. */
  onInstallment?: () => void
  /**
   * Called after a payment is deleted or an instalment succeeds, besides the general refresh.
   */
  onTicketChanged?: () => void
  onClose: () => void
}

/** The body of the viewer, the same in its dialog and in its window. */
export function TicketViewerWindowContent({ ticket, companyInfo, onPrint, ...host }: ContentProps) {
  const { live, withNotes, reread, reload } = useLiveTicket(ticket)
  // A key and not the document itself, so the selection is looked up again in each fresh reading.
  // Null stands for the ticket with its notes applied.
  const [selectedKey, setSelectedKey] = useState<string | null>(null)
  const [isSharing, setSharing] = useState(false)
  const [includeNotes, setIncludeNotes] = useState(false)
  const delivery = useDelivery(live.id)
  const { isAdminLevel, canAccessExpenses, canViewAllSales } = usePermissions()
  const userId = useProfile((profile) => profile.userProfile?.id)
  const refreshPOSData = useRefreshPOSData()
  // Undefined while nothing is selected and the notes are unread. The header then falls back to
  // the live ticket and the sharing dialog stays shut.
  const displayed = displayOf(live, withNotes.data, selectedKey)
  const creditBalance = creditBalanceOf(live)
  // Governs only the offer to register a delivery and the hint for orders; an existing delivery is
  // shown regardless.
  const mayDeliver = live.synced && !live.isDeleted && (canAccessExpenses || canViewAllSales)

  // Leaves the viewer's own ticket alone, so callers reload that themselves.
  const announceChange = () => {
    refreshPOSData()
    host.onTicketChanged?.()
  }

  /** Reads the ticket again first: it may have been edited since the viewer was opened. */
  const share = async () => {
    // If the ticket can't be read again, the alert appears and the sharing dialog doesn't open.
    try {
      await reread()
      withNotes.refetch()
      setSharing(true)
    } catch (failure) {
      await alertFailure(failure, "No se pudo leer el ticket.")
    }
  }

  const deletePayment = async (paymentId: number) => {
    try {
      // The payment's id is part of the name, so deletions of different payments don't go under
      // the same one.
      await sendOnceByBridge({ name: `delete payment ${paymentId}` }, (key) =>
        bridge().tickets.deletePayment(live.id, paymentId, key),
      )
    } finally {
      // Runs after a failure too, because an error doesn't prove that the payment is still there.
      // With no catch here, the error still reaches the caller.
      await reload()
      announceChange()
    }
  }

  const openInstallment = () => {
    // With nothing owed there is no instalment to take, whatever called this.
    if (creditBalance <= 0) return
    // Read through getState, so the viewer doesn't render again with every change in the store.
    const { setOnSuccess, open } = useInstallmentStore.getState()
    // Set before the dialog opens, so that a payment made there finds its callback in place.
    setOnSuccess(() => {
      reload()
      announceChange()
    })
    // These are the values at opening; the effect below renews balance and paid amount when the
    // live ticket changes.
    open({
      invoiceId: live.id,
      ticketNumber: shownTicketNumber(live),
      creditBalance,
      hasCredit: !!live.credit,
      paid: live.amountPaid,
    })
  }
  // While its dialog is open, too: the reply to a payment may have been lost.
  useEffect(
    () => useInstallmentStore.setState({ creditBalance, paid: live.amountPaid }),
    [creditBalance, live.amountPaid],
  )

  // The header gets both tickets, and the receipt waits on the notes query with its data replaced
  // by the displayed document. Actions keep to the live ticket even when a note is selected. The
  // delivery is compared with null strictly, because undefined means not yet known and must not
  // offer the button.
  return (
    <div className="viewer">
      <HeroHeader
        displayTicket={displayed?.ticket ?? live}
        mainTicket={live}
        currentMode={host.currentMode}
        onSelectMode={host.onSelectMode}
        onClose={host.onClose}
      />
      <div className="receipt-side">
        <Loaded query={{ ...withNotes, data: displayed }} what={WITH_NOTES}>
          {({ ticket }) => (
            <div className="paper">
              <TicketReceipt ticket={ticket} companyInfo={companyInfo} />
            </div>
          )}
        </Loaded>
      </div>
      <div className="info-side">
        <div className="info-list">
          <TicketInfoPanel
            {...live}
            figures={displayed?.figures}
            invoiceId={live.id}
            selectedDocumentKey={selectedKey}
            canDeletePayments={canReverseSalePayments({ isDeleted: live.isDeleted, isAdminLevel })}
            onDeletePayment={deletePayment}
            onDocumentSelect={(document) => setSelectedKey(document && documentKey(document))}
            onPrintConsolidatedUpTo={(note) => onPrint(live.id, includeNotes, note.id)}
            onAssigned={reload}
          />
          {live.notes && <TicketNoteCard note={live.notes} />}
          {delivery && <DeliveryInfoCard delivery={delivery} />}
          {delivery === null && mayDeliver && live.ticketType === "SALE" && (
            <DeliveryButton invoiceId={live.id} />
          )}
          {mayDeliver && live.ticketType === "ORDER" && !live.tableName && <DeliveryLater />}
        </div>
        <footer>
          <IncludeNotesCheckbox checked={includeNotes} onChange={setIncludeNotes} />
          <TicketActions
            ticketId={live.id}
            ticketType={live.ticketType}
            ticketNumber={shownTicketNumber(live)}
            total={live.total}
            customerName={live.customerName}
            isAssignedViewer={isAssignedViewer(live, userId)}
            isVoided={live.isDeleted}
            hasPendingCredit={hasPendingCredit(live)}
            creditBalance={creditBalance}
            onPrint={(id) => onPrint(id, includeNotes)}
            onShare={share}
            onEdit={host.onEdit}
            onVoidSuccess={host.onVoidSuccess}
            onCharge={host.onCharge}
            onConvertToSale={host.onConvertToSale}
            onInstallment={host.onInstallment ?? openInstallment}
          />
        </footer>
      </div>
      <ShareTicketModal
        open={isSharing && displayed !== undefined}
        onClose={() => setSharing(false)}
        ticket={displayed?.ticket ?? live}
        companyInfo={companyInfo}
        customerId={live.customerId}
      />
      <InstallmentModal />
    </div>
  )
}
