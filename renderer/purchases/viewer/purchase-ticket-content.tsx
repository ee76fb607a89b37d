/*
 * Puts the whole viewer together: header, receipt, information, actions and the dialogs that the
 * actions open. Each dialog has its own store or flag here, and the action bar merely asks for it
 * to be opened. The purchase comes in as a prop and is handed down unchanged, so the parts show
 * the same state of it. An effect can also open the payment dialog without a click, once at most.
 */
import { useEffect, useRef, useState } from "react"
import { useLocation } from "react-router"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { useCompanyInfo } from "../../shell/documents/company-info.ts"
import type { ViewerControls } from "../../shell/documents/viewer-header.tsx"
import { useFormStore } from "../../shell/forms/form-store.ts"
import { isUnder } from "../../shell/routing/business-mode-rule.ts"
import { CarrierPaymentForm } from "../carriers/carrier-payment-form.tsx"
import { PaymentDueSection } from "../payment-term/payment-due-section.tsx"
import { purchaseBalance } from "../purchase-balances.ts"
import { TransportSection } from "../transport/transport-section.tsx"
import { PurchaseArchiveModal } from "./changes/purchase-archive-modal.tsx"
import { PurchasePaymentModal } from "./changes/purchase-payment-modal.tsx"
import { PurchaseReceiveModal } from "./changes/purchase-receive-modal.tsx"
import { HeroHeader } from "./hero-header.tsx"
import { DeliverySection, FinancialSummaryCard, PaymentsHistorySection } from "./purchase-info-panel.tsx"
import { PurchaseTicketActions } from "./purchase-ticket-actions.tsx"
import { PurchaseReceipt } from "./receipt/purchase-receipt.tsx"
import { SharePurchaseModal } from "./share/share-purchase-modal.tsx"

interface ContentProps extends ViewerControls {
  purchase: PurchaseView
  autoOpenPayment: boolean
  onNewPurchase?: () => void
}

/** The body of the viewer, the same in its dialog and in its window. */
export function PurchaseTicketContent({
  purchase,
  autoOpenPayment,
  onNewPurchase,
  ...controls
}: ContentProps) {
  // The receipt and the share dialog get this same object, so what is shared rests on the data
  // seen on screen.
  const source = { purchase, companyInfo: useCompanyInfo() }
  const receiving = useFormStore()
  const paying = useFormStore()
  const archiving = useFormStore()
  const [isSharing, setSharing] = useState(false)
  // Decides who supplies the carrier payment form: outside "/dashboard" this component must mount
  // it itself.
  const hasFrame = isUnder(useLocation().pathname, "/dashboard")

  // Takes the wish from the first render alone; later changes of the prop do nothing. A ref,
  // because clearing it needs no new render.
  const isPaymentAwaited = useRef(autoOpenPayment)
  // Taken out of the store so that the effect depends on this function and not on the whole store
  // object.
  const { openCreate: openPayment } = paying
  const owes = purchaseBalance(purchase) > 0
  useEffect(() => {
    // While nothing is owed the wish is kept, not dropped: if a refresh raises the balance from 0
    // to 500, `owes` flips and the dialog opens then.
    if (!isPaymentAwaited.current || !owes) return
    // Cleared before opening, so that a balance that later falls to 0 and rises again does not
    // bring the dialog back.
    isPaymentAwaited.current = false
    openPayment()
  }, [owes, openPayment])

  return (
    <div className="viewer">
      <HeroHeader purchase={purchase} {...controls} />
      <div className="receipt-side">
        <div className="paper">
          <PurchaseReceipt {...source} />
        </div>
      </div>
      <div className="info-side">
        <div className="info-list">
          <FinancialSummaryCard purchase={purchase} />
          <PaymentDueSection purchase={purchase} />
          <div className="folds">
            <DeliverySection purchase={purchase} />
            <PaymentsHistorySection {...purchase} />
            <TransportSection purchase={purchase} />
          </div>
        </div>
        <footer>
          <PurchaseTicketActions
            purchase={purchase}
            onReceive={() => receiving.openCreate()}
            onAddPayment={() => paying.openCreate()}
            onArchive={() => archiving.openCreate()}
            onShare={() => setSharing(true)}
            onNewPurchase={onNewPurchase}
            onClose={controls.onClose}
          />
        </footer>
      </div>
      <PurchaseReceiveModal store={receiving} purchase={purchase} />
      <PurchasePaymentModal store={paying} purchase={purchase} />
      <PurchaseArchiveModal store={archiving} purchase={purchase} onArchived={controls.onClose} />
      <SharePurchaseModal open={isSharing} onClose={() => setSharing(false)} {...source} />
      {/* The dashboard's frame has its own. */}
      {!hasFrame && <CarrierPaymentForm />}
    </div>
  )
}
