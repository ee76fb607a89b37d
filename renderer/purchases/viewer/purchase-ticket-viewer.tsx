import { useState } from "react"
import { ViewerDialog } from "../../shell/documents/viewer-dialog.tsx"
import { usePurchaseById } from "../purchase-service.ts"
import { LivePurchase } from "./live-purchase.tsx"
import { PurchaseTicketContent } from "./purchase-ticket-content.tsx"
import { purchaseTicketView } from "./purchase-ticket-view.ts"

interface PurchaseTicketViewerProps {
  /** Open while it has one. The viewer reads the purchase itself and tells every window of its changes. */
  purchaseId: number | null | undefined
  /** Asks for a payment at once. */
  autoOpenPayment?: boolean
  onClose: () => void
  /** Without it no new purchase is offered. */
  onNewPurchase?: () => void
}

/** The one way in which screens show a single purchase: in a dialog, or in a window for whoever prefers that. */
export const PurchaseTicketViewer = ({ purchaseId, ...host }: PurchaseTicketViewerProps) =>
  purchaseId ? <OpenViewer key={purchaseId} purchaseId={purchaseId} {...host} /> : null

function OpenViewer({
  purchaseId,
  autoOpenPayment = false,
  onClose,
  onNewPurchase,
}: PurchaseTicketViewerProps & { purchaseId: number }) {
  // Whoever sends the purchase to its window from here has seen the payment's dialog already.
  const [isSentOut, setSentOut] = useState(false)
  const { mode, selectMode } = purchaseTicketView.useInApp(
    { purchaseId, autoOpenPayment: autoOpenPayment && !isSentOut },
    onClose,
  )
  const reading = usePurchaseById(mode ? purchaseId : null)
  return (
    mode && (
      <ViewerDialog title={`Compra ${reading.data?.purchase_number ?? ""}`} onClose={onClose}>
        <LivePurchase reading={reading} onClose={onClose}>
          {(purchase) => (
            <PurchaseTicketContent
              purchase={purchase}
              autoOpenPayment={autoOpenPayment}
              currentMode={mode}
              onSelectMode={(chosen) => {
                setSentOut(true)
                selectMode(chosen)
              }}
              onClose={onClose}
              onNewPurchase={onNewPurchase}
            />
          )}
        </LivePurchase>
      </ViewerDialog>
    )
  )
}
