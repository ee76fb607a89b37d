/*
 * Shows a ticket as a bare receipt or as the whole viewer in a dialog. `TicketViewer` picks
 * between the two and settles which company is printed. The bare receipt goes through the live
 * ticket, so that notes are read before anything is shown, while the open viewer passes the host's
 * callbacks to the window content and closes itself before an edit or after a void.
 */
import type { TicketView } from "../../common/sales/ticket-view.ts"
import { bridge } from "../shell/bridge.ts"
import { type ReceiptCompanyInfo, useCompanyInfo } from "../shell/documents/company-info.ts"
import { ViewerDialog } from "../shell/documents/viewer-dialog.tsx"
import { Loaded } from "../shell/forms/loaded.tsx"
import type { ChargeHandler } from "./actions/ticket-actions.tsx"
import { useTicketActions } from "./actions/use-ticket-actions.ts"
import { keepEscapeForQuestions } from "./inline-question.ts"
import { TicketReceipt } from "./receipt/ticket-receipt.tsx"
import { saleTicketView } from "./sale-ticket-view.ts"
import { TicketViewerWindowContent } from "./ticket-viewer-content.tsx"
import { useLiveTicket, WITH_NOTES } from "./use-live-ticket.ts"

interface TicketViewerProps {
  /**
   * Without a ticket nothing is drawn, so a host can render the viewer before it has one.
   */
  ticket: TicketView | null | undefined
  /** "window" is the whole viewer, "default" the receipt alone. */
  variant?: "default" | "window"
  /** The signed-in user's company unless given. */
  companyInfo?: ReceiptCompanyInfo | null
  /**
   * Matters for "window" alone, and is false unless given: the bare receipt is drawn regardless.
   */
  isOpen?: boolean
  onClose?: () => void
  /** Without it no order can be collected from here. */
  onCharge?: ChargeHandler
  onConvertToSale?: ChargeHandler
  onVoidSuccess?: () => void
  /** Without it a new till window opens on the ticket. */
  onEditStart?: (ticketId: number) => void
  /** A payment was reversed or an instalment paid. */
  onTicketChanged?: () => void
}

/** The one way in which screens show a single ticket. */
export function TicketViewer({ ticket, variant = "default", isOpen = false, ...host }: TicketViewerProps) {
  // Called even when the host gives a company, because hooks must run in the same order on every
  // render, and so before the returns below. A host that passes null also gets the user's own
  // company.
  const ownCompany = useCompanyInfo()
  const companyInfo = host.companyInfo ?? ownCompany
  if (!ticket) return null
  if (variant === "default") return <ReceiptAlone ticket={ticket} companyInfo={companyInfo} />
  return isOpen && <OpenViewer {...host} ticket={ticket} companyInfo={companyInfo} />
}

function ReceiptAlone({
  ticket,
  companyInfo,
}: {
  ticket: TicketView
  companyInfo: ReceiptCompanyInfo | null
}) {
  // A ticket without notes is there at once. One with notes has no data until they are read, and
  // `Loaded` stands in for the receipt meanwhile.
  const { withNotes } = useLiveTicket(ticket)
  return (
    <Loaded query={withNotes} what={WITH_NOTES}>
      {(now) => (
        <div className="paper">
          <TicketReceipt ticket={now} companyInfo={companyInfo} />
        </div>
      )}
    </Loaded>
  )
}

const TITLES = { LOAN: "Préstamo a Tercero", ORDER: "Pedido", SALE: "Venta" }

function OpenViewer({
  ticket,
  companyInfo,
  onClose = () => {},
  onCharge,
  onConvertToSale,
  onVoidSuccess,
  onEditStart,
  onTicketChanged,
}: TicketViewerProps & { ticket: TicketView; companyInfo: ReceiptCompanyInfo | null }) {
  // Without a mode there is no dialog to draw here. `onClose` goes along so that the hook can
  // close the viewer.
  const { mode, selectMode } = saleTicketView.useInApp({ saleId: ticket.id }, onClose)
  const { handlePrint } = useTicketActions()

  if (!mode) return null

  return (
    <ViewerDialog
      title={`${TITLES[ticket.ticketType]} ${ticket.saleNumber || ticket.ticketNumber}`}
      onClose={onClose}
      onEscapeKeyDown={keepEscapeForQuestions}
    >
      <TicketViewerWindowContent
        key={ticket.id}
        ticket={ticket}
        companyInfo={companyInfo}
        currentMode="modal"
        onSelectMode={selectMode}
        onPrint={handlePrint}
        onEdit={() => {
          // Closes first, so the viewer doesn't stay open over the editing with a ticket that is
          // about to change.
          onClose()
          if (onEditStart) onEditStart(ticket.id)
          else bridge().pos.openWindow(ticket.id)
        }}
        onVoidSuccess={() => {
          onClose()
          onVoidSuccess?.()
        }}
        onCharge={onCharge}
        onConvertToSale={onConvertToSale}
        onTicketChanged={onTicketChanged}
        onClose={onClose}
      />
    </ViewerDialog>
  )
}
